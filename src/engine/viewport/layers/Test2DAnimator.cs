using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Plays pictures on its image: stands for the animated layers of a page. It waits for <see cref="Resume"/>.</summary>
public sealed class Test2DAnimator : Component, IFixedUpdate
{
    const int max = 50, StepsPerPicture = 4;

    public Texture[] list = [];
    int cur, index;
    bool stop = true;

    public void Play() => (stop, index) = (false, 0);
    public void Resume() => stop = false;
    public void Pause() => stop = true;

    protected override void Started() => ShowNext();

    void IFixedUpdate.FixedUpdate(float seconds)
    {
        if (stop) return;
        cur = cur < max ? cur + 1 : 0;
        if (cur % StepsPerPicture == 0) ShowNext();
    }

    void ShowNext()
    {
        if (list.Length == 0 || Get<Image>() is not { } image) return;
        image.Texture = list[index % list.Length];
        index = (index + 1) % list.Length;
    }

    /// <summary>A ball that goes round.</summary>
    internal static void Build(RectNode root)
    {
        const int Pictures = 12, Side = 64, Radius = 8;
        root.Fix(2 * Side, 2 * Side).Add<Image>();
        root.Add<Test2DAnimator>(static player => player.list = [.. Enumerable.Range(0, Pictures).Select(static i => Ball(i * MathF.Tau / Pictures))]);

        static Texture Ball(float angle)
        {
            var picture = new Pixels(Side, Side);
            var middle = new Vector2(Side / 2) + new Vector2(MathF.Sin(angle), MathF.Cos(angle)) * (Side / 2 - Radius - 1);
            for (var y = 0; y < Side; y++)
                for (var x = 0; x < Side; x++)
                    picture[x, y] = new(1, 1, 1, Math.Clamp(Radius - Vector2.Distance(middle, new(x + 0.5f, y + 0.5f)), 0, 1));
            return new(picture, name: "ball");
        }
    }
}
