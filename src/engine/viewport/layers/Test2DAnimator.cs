/*
 * Holds each texture for a few fixed updates while running, then shows the next and wraps at the
 * end of the list. The first texture appears on start even while paused. Build fills the list with
 * twelve drawn balls.
 */
using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Shows a page's animated layer by cycling through textures. It is paused until <see cref="Resume"/>.</summary>
public sealed class Test2DAnimator : Component, IFixedUpdate
{
    const int max = 50;
    const int StepsPerFrame = 4;

    public Texture[] list = [];
    int cur;
    int index;
    bool stop = true;

    public void Play()
    {
        stop = false;
        index = 0;
    }

    public void Resume() => stop = false;
    public void Pause() => stop = true;

    protected override void Started() => ShowNext();

    void IFixedUpdate.FixedUpdate(float seconds)
    {
        if (stop) return;
        // Counts 0 to 50, so a cycle has 51 updates: textures change at 4, 8 and so on to 48, then
        // at 0, only three updates later.
        cur = cur < max ? cur + 1 : 0;
        if (cur % StepsPerFrame == 0) ShowNext();
    }

    void ShowNext()
    {
        if (list.Length == 0 || Get<Image>() is not { } image) return;
        image.Texture = list[index % list.Length];
        index = (index + 1) % list.Length;
    }

    /// <summary>Builds an animation of a ball that moves in a circle.</summary>
    internal static void Build(RectNode root)
    {
        const int FrameCount = 12;
        const int Side = 64;
        const int Radius = 8;
        root.Fix(2 * Side, 2 * Side).Add<Image>();
        root.Add<Test2DAnimator>(static player =>
            player.list = [.. Enumerable.Range(0, FrameCount).Select(static i => Ball(i * MathF.Tau / FrameCount))]);

        static Texture Ball(float angle)
        {
            var pixels = new Pixels(Side, Side);
            // The orbit radius is 32 - 8 - 1 = 23, so the ball stays a pixel inside the texture.
            // Angle 0 gives (32, 55).
            var center = new Vector2(Side / 2) + new Vector2(MathF.Sin(angle), MathF.Cos(angle)) * (Side / 2 - Radius - 1);
            for (var y = 0; y < Side; y++)
                for (var x = 0; x < Side; x++)
                    pixels[x, y] = new(1, 1, 1, Math.Clamp(Radius - Vector2.Distance(center, new(x + 0.5f, y + 0.5f)), 0, 1));
            return new(pixels, name: "ball");
        }
    }
}
