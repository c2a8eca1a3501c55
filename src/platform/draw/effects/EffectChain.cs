using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Runs the post-processing passes of one camera and caches the result until the scene or the volumes change. Only effects that sample
/// neighbouring pixels run here; per-pixel effects are applied by <see cref="Encoder"/>.
/// </summary>
sealed class EffectChain(Camera camera)
{
    const float GroundHeight = 0;   // the height of the ground in a painted sky
    const int CoarseGlowDivisor = 8;

    static VolumeStack Volumes => Drawing.Volumes;
    static Bloom? ActiveBloom => Volumes.Get<Bloom>() is { Active: true, Intensity.Value: > 0 } bloom ? bloom : null;

    RenderTexture? ownedResult;
    RenderTexture? glow;
    RenderTexture? lines;
    RenderTexture? lineBlur;
    Matrix4x4? previousWorldToClip;
    long cachedVersion = -1;

    /// <summary>The processed scene in linear space, with premultiplied alpha.</summary>
    public Texture Color { get; private set; } = Texture.Black;
    /// <summary>The bloom to add; null when bloom is off.</summary>
    public Texture? Glow => glow;
    /// <summary>The outlines to draw; null if there are none, or if <see cref="Color"/> includes them.</summary>
    public Texture? Lines => lines;

    /// <summary>Whether outlines have to tell surfaces apart, or ambient occlusion the characters.</summary>
    public static bool NeedsMarks => Outlines.IsEnabled
        || Drawing.CharacterLayers != 0 && Drawing.Occlusion.Active && Volumes.Get<CharacterLook>().OcclusionUsage.Value < 1;

    /// <summary>Whether the picture would pass through all effects unchanged.</summary>
    public bool IsEmpty(Quality quality) =>
        !camera.Post || quality.Blur == 0 && !Outlines.IsEnabled && !Lens.IsEnabled && !Encoder.HasEffects && ActiveBloom == null;

    /// <summary>Whether the next run has to read the samples of the scene's depth.</summary>
    public bool NeedSamples => camera.Post && Outlines.IsEnabled && cachedVersion != Volumes.Version;

    /// <summary>How far from a pixel the samples have an effect on it, in pixels.</summary>
    public static int SampleReachPx(int height) => Outlines.IsEnabled ? Outlines.SampleReachPx(height) : 0;

    /// <summary>Marks the cached result as stale because the scene is rendered again.</summary>
    public void Invalidate() => cachedVersion = -1;

    /// <summary>
    /// Finds the outlines of the strip that is in the buffers. <see cref="Run"/> needs those of the whole picture.
    /// </summary>
    public void FindLines(CameraBuffers buffers, Quality quality)
    {
        if (cachedVersion == Volumes.Version) return;
        if (buffers.Strip.Min.Y == 0) ReleaseLines();
        if (!camera.Post || !Outlines.IsEnabled) return;
        Pass.Orthographic = camera.Orthographic;
        SetCameraUniforms(buffers);
        lines ??= RenderTexture.TakeScratch(buffers.Width, buffers.Height, Format.Byte);
        var focus = ActiveFocus(quality);
        if (focus != null) lineBlur ??= RenderTexture.TakeScratch(buffers.Width, buffers.Height, Format.Red);
        Outlines.Find(buffers, lines, focus, lineBlur);
    }

    /// <param name="isOpaque">Whether the scene fills the whole picture.</param>
    public void Run(CameraBuffers buffers, Quality quality, bool isOpaque)
    {
        if (cachedVersion == Volumes.Version) return;
        cachedVersion = Volumes.Version;
        ReleaseResult();
        Color = buffers.Scene;
        // Nobody draws over a picture in strips later, so the effects may reuse its memory.
        if (buffers.IsInStrips) ownedResult = buffers.Scene;
        if (!camera.Post) return;

        Pass.Orthographic = camera.Orthographic;
        SetCameraUniforms(buffers);
        var allowBlur = quality.Blur > 0;
        if (allowBlur && Drawing.Occlusion.Active) SetResult(Drawing.Occlusion.Apply(Color, buffers.Marks));
        if (ActiveFocus(quality) is { } focus) ApplyFocus(focus, isOpaque);
        if (lines != null && Volumes.Get<MotionBlur>().Active)
        {
            SetResult(Outlines.Compose(Color, lines));   // because lines are blurred, too
            ReleaseLines();
        }
        ApplyMotionBlur(allowBlur);
        if (Lens.IsEnabled)
        {
            SetResult(Lens.Apply(Color));
            if (lines != null) BendLines();
        }
        // Unlike the other blur effects, bloom changes the brightness of the whole picture, which would jump when a movement ends.
        if (ActiveBloom is { } bloom) glow = Platform.Glow.Of(Color, bloom, allowBlur ? quality.Blur : CoarseGlowDivisor);
    }

    DepthOfField? ActiveFocus(Quality quality) =>
        camera.Blurs && quality.Blur > 0 && Volumes.Get<DepthOfField>() is { Active: true } focus ? focus : null;

    // Lines that are out of focus become a part of the picture.
    void ApplyFocus(DepthOfField focus, bool isOpaque)
    {
        // A poster has no room for copies.
        if (ownedResult == Color && Gpu.CanDrawInPlace)
        {
            Focus.Apply(ownedResult, ownedResult, focus, lines, lineBlur, lines, isOpaque);
            return;
        }
        var sharpLines = lines == null ? null : RenderTexture.TakeScratch(lines.Width, lines.Height, lines.Format);
        var result = RenderTexture.TakeScratch(Color.Width, Color.Height, Format.Half);
        Focus.Apply(Color, result, focus, lines, lineBlur, sharpLines, isOpaque);
        SetResult(result);
        ReleaseLines();
        lines = sharpLines;
    }

    // On their own, because in the linear colours of the scene the edges of a line would hardly be dark.
    void BendLines()
    {
        var bent = Lens.ApplyToOverlay(lines!);   // in the memory that the scene has just left
        ReleaseLines();
        lines = bent;
    }

    void ReleaseLines()
    {
        lines?.Release();
        lineBlur?.Release();
        lines = null;
        lineBlur = null;
    }

    void SetResult(RenderTexture color)
    {
        ownedResult?.Release();
        Color = ownedResult = color;
    }

    void ApplyMotionBlur(bool allowBlur)
    {
        var worldToClip = camera.WorldToClip;
        var motion = Volumes.Get<MotionBlur>();
        if (allowBlur && motion is { Active: true, Intensity.Value: > 0 } && previousWorldToClip is { } last && last != worldToClip
            && Matrix4x4.Invert(worldToClip, out var toWorld))
        {
            var pass = Pass.Of("Motion");
            pass.Set("_ToPreviousClip", toWorld * last);
            pass.Set("_Intensity", motion.Intensity.Value);
            SetResult(Pass.Draw(Color, Color.Width, Color.Height, pass));
            camera.Redraw();   // or the image would stay blurred after the camera stops
        }
        previousWorldToClip = worldToClip;
    }

    // Sets the camera uniforms declared in pass.glsl.
    void SetCameraUniforms(CameraBuffers buffers)
    {
        var globals = Painter.Globals;
        var toClip = camera.ViewToClip;
        var halfExtent = new Vector2(1 / toClip.M11, 1 / toClip.M22);
        globals.Set("_CameraDepth", buffers.Depth);
        globals.Set("_HalfExtent", halfExtent);
        globals.Set("_Floor", GroundDepthCoefficients(camera.Transform, halfExtent));
    }

    // The ground of a painted sky has no depth, so feet would be in focus on a blurred floor. This computes a virtual depth for it.
    Vector3 GroundDepthCoefficients(Transform cameraTransform, Vector2 halfExtent)
    {
        var height = cameraTransform.Position.Y - GroundHeight;
        var right = cameraTransform.Right.Y * halfExtent.X;
        var up = cameraTransform.Up.Y * halfExtent.Y;
        var forward = cameraTransform.Forward.Y;
        var hasSky = Drawing.Surroundings.Sky != null && camera.Background.W > 0;
        // The result is a linear function of u and v: the distance for orthographic cameras, its reciprocal for perspective ones.
        var (start, divisor) = camera.Orthographic ? (height, forward) : (forward, height);
        if (!hasSky || (camera.Orthographic ? divisor >= 0 : divisor <= 0)) return Vector3.Zero;
        return new Vector3(2 * right, 2 * up, start - right - up) / -divisor;
    }

    public void Release()
    {
        ReleaseResult();
        ReleaseLines();
    }

    void ReleaseResult()
    {
        ownedResult?.Release();
        glow?.Release();
        ownedResult = null;
        glow = null;
    }
}
