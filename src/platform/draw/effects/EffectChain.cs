using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// What the effects make of one camera's scene, kept until the scene or the volumes change. Those that look at other pixels
/// run here, one after another; the rest is done on the way to display values, by <see cref="Encoder"/>.
/// </summary>
sealed class EffectChain(Camera camera)
{
    const float Ground = 0;   // the height of a painted floor

    static VolumeStack Volumes => Drawing.Volumes;

    RenderTexture? own, glow;
    Matrix4x4? before;
    long asOf = -1;

    /// <summary>Of the whole picture, times alpha.</summary>
    public Texture Light { get; private set; } = Texture.Black;
    /// <summary>What bloom adds; null without it.</summary>
    public Texture? Glow => glow;

    /// <summary>Whether outlines or occlusion treat characters apart.</summary>
    public static bool WantsCharacters => Drawing.CharacterLayers != 0
        && (Outlines.Wanted || Drawing.Occlusion.Active && Volumes.Get<CharacterLook>().OcclusionUsage.Value < 1);

    /// <summary>The scene is another one than the last time.</summary>
    public void Spoil() => asOf = -1;

    public void Run(CameraBuffers buffers, Quality quality)
    {
        if (asOf == Volumes.Version) return;
        asOf = Volumes.Version;
        Release();
        Light = buffers.Scene;
        if (!camera.Post) return;

        Pass.Flat = camera.Orthographic;
        Look(buffers);
        var blurs = quality.Blur > 0;
        if (blurs && Drawing.Occlusion.Active) Next(Drawing.Occlusion.Lay(Light, buffers.Characters));
        if (Outlines.Wanted) Next(Outlines.Lay(Light, buffers.Characters));
        if (blurs && Volumes.Get<DepthOfField>() is { Active: true } focus) Next(Focus.Lay(Light, focus));
        Move(blurs);
        if (Lens.Wanted) Next(Lens.Bend(Light));
        if (blurs && Volumes.Get<Bloom>() is { Active: true, Intensity.Value: > 0 } bloom) glow = Platform.Glow.Of(Light, bloom, quality.Blur);
    }

    void Next(RenderTexture light)
    {
        own?.Release();
        Light = own = light;
    }

    void Move(bool blurs)
    {
        var now = camera.WorldToClip;
        var motion = Volumes.Get<MotionBlur>();
        if (blurs && motion is { Active: true, Intensity.Value: > 0 } && before is { } last && last != now && Matrix4x4.Invert(now, out var toWorld))
        {
            var pass = Pass.Of("Motion");
            pass.Set("_Before", toWorld * last);
            pass.Set("_Intensity", motion.Intensity.Value);
            Next(Pass.Draw(Light, Light.Width, Light.Height, pass));
            camera.Redraw();   // once more when it stands still, or it would rest blurred
        }
        before = now;
    }

    // What the passes know of the camera: see pass.glsl.
    void Look(CameraBuffers buffers)
    {
        var everywhere = Painter.Everywhere;
        var toClip = camera.ViewToClip;
        var half = new Vector2(1 / toClip.M11, 1 / toClip.M22);
        everywhere.Set("_CameraDepth", buffers.Depth);
        everywhere.Set("_Lens", half);
        everywhere.Set("_Floor", Floor(camera.Transform, half));
    }

    // The floor of a painted sky is a picture without depth. Feet would stand sharp on a blurred one.
    Vector3 Floor(Transform eye, Vector2 half)
    {
        var (height, right, up, forward) = (eye.Position.Y - Ground, eye.Right.Y * half.X, eye.Up.Y * half.Y, eye.Forward.Y);
        var painted = Drawing.Surroundings.Sky != null && camera.Background.W > 0;
        // Orthographic rays start apart and share their way, others the other way round: the same three numbers, metres or 1 / metres.
        var (start, fall) = camera.Orthographic ? (height, forward) : (forward, height);
        if (!painted || (camera.Orthographic ? fall >= 0 : fall <= 0)) return Vector3.Zero;
        return new Vector3(2 * right, 2 * up, start - right - up) / -fall;
    }

    public void Release()
    {
        own?.Release();
        glow?.Release();
        (own, glow) = (null, null);
    }
}
