using System.Diagnostics;
using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// The kept picture of one scene camera. The scene (shadow maps, things, sky) and the guides over it run apart from each
/// other, each only when something that it watches has a newer change number than its last run.
/// </summary>
sealed class CameraStage(Camera camera)
{
    static readonly Mesh screen = Shapes.Screen();

    readonly SceneList list = new();
    readonly EffectChain effects = new(camera);
    CameraBuffers? coarse, fine, now;   // moving pictures and still ones have their own; now: the one last finished
    Quality? drawn;
    long done, guidesDone;
    int shown;
    bool guidesWriteDepth, spoilt;
    RenderTexture? own;

    public SceneList List => list;

    /// <summary>Where the picture is: the camera's target, or a texture of its own that the window shows.</summary>
    public RenderTexture? Picture => camera.Target ?? own;

    /// <summary>Decided for all cameras before any of them draws: hooks hide things for one picture, which is no change to the others.</summary>
    public bool SceneStale { get; private set; }
    public bool GuidesStale { get; private set; }

    /// <summary>How fine the scene was drawn.</summary>
    public Quality? Drawn => drawn;

    public void Look(long guidesVersion)
    {
        var newest = Newest(out var identity);
        SceneStale = now == null || newest > done || identity != shown || camera.Wanted || Picture is not { Released: false };
        GuidesStale = camera.Hooks && guidesVersion > guidesDone || camera.Post && Drawing.Volumes.Version > guidesDone;
        (shown, camera.Wanted) = (identity, false);
    }

    long Newest(out int identity)
    {
        var surroundings = Drawing.Surroundings;
        var newest = Math.Max(Math.Max(camera.Version, surroundings.Version), RenderFeature.LastChange);
        if (camera.Post)
        {
            var volumes = Drawing.Volumes;
            newest = Math.Max(newest, Math.Max(volumes.Get<EnvironmentLook>().Version, Math.Max(volumes.Get<CharacterLook>().Version, volumes.Get<ShadowLook>().Version)));
        }
        // A sum, because hooks that hide something for a moment change the order of the lists.
        identity = HashCode.Combine(camera.SizePx, Drawing.CharacterLayers, camera.Post && EffectChain.WantsCharacters);
        foreach (var light in Light.All)
        {
            identity += HashCode.Combine(light.Id);
            newest = Math.Max(newest, light.Version);
        }
        foreach (var renderer in Renderer.All)
        {
            if ((camera.Mask >> renderer.Object.Layer & 1) == 0) continue;
            identity += HashCode.Combine(renderer.Id, renderer.Object.Layer);
            newest = Math.Max(newest, renderer.Version);
        }
        return newest;
    }

    /// <summary>After the whole frame's drawing: what hooks and the drawing itself wrote meanwhile is no change.</summary>
    public void Settle()
    {
        if (!SceneStale) done = spoilt ? 0 : Changes.Latest;
        spoilt = false;
        if (!GuidesStale) guidesDone = Changes.Latest;
    }

    /// <summary>All of it; false when <paramref name="stop"/> broke it off, and the old picture stays.</summary>
    public bool DrawScene(Quality quality, Func<bool> stop)
    {
        var buffers = BuffersFor(quality);
        var frame = new CameraFrame(camera);
        Drawing.RaiseBegin(camera);
        try
        {
            var start = Stopwatch.GetTimestamp();
            list.Gather(camera, quality.AllAbove);
            Drawing.Lights.Apply(camera, Drawing.Surroundings, quality);
            frame.Sun = Drawing.Lights.Sun;
            if (stop()) return false;
            DrawThings(buffers, frame);
            if (stop()) return false;
            buffers.ResolveScene();
            if (guidesWriteDepth) buffers.SaveDepth();
            Stages.Count("scene", Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            (now, drawn, SceneStale) = (buffers, quality, false);
            effects.Spoil();
            Finish(frame);
            return true;
        }
        finally { Drawing.RaiseEnd(camera); }
    }

    /// <summary>Only what comes after the scene: effects, and what hooks draw over it.</summary>
    public void DrawGuides()
    {
        var frame = new CameraFrame(camera) { Sun = Drawing.Lights.Sun };
        Drawing.RaiseBegin(camera);
        Finish(frame);
        Drawing.RaiseEnd(camera);
    }

    CameraBuffers BuffersFor(Quality quality)
    {
        var size = camera.SizePx * quality.Scale;
        var (width, height) = (Math.Max(1, (int)size.X), Math.Max(1, (int)size.Y));
        ref var buffers = ref (quality.Samples > 1 ? ref fine : ref coarse);
        if (buffers is { } fits && (fits.Width, fits.Height, fits.Samples) == (width, height, quality.Samples)) return fits;
        if (now == buffers) now = null;
        buffers?.Dispose();
        return buffers = new(width, height, quality.Samples);
    }

    void See(CameraBuffers buffers, Output output)
    {
        var (toView, transform) = (camera.WorldToView, camera.Transform);
        Painter.Eye = Eye.Of(toView, camera.ViewToClip, transform.Position, transform.Forward, new(buffers.Width, buffers.Height), camera.Near, camera.Far, camera.Orthographic);
        Painter.Output = output;
    }

    void DrawThings(CameraBuffers buffers, CameraFrame frame)
    {
        var gl = Gpu.Gl;
        buffers.BindScene();
        See(buffers, Output.Light);
        gl.Disable(EnableCap.ScissorTest);
        gl.ColorMask(true, true, true, true);
        gl.DepthMask(true);
        var background = camera.Background;
        var light = ColorSpace.ToLight(new Vector3(background.X, background.Y, background.Z)) * background.W;
        Clear(new(light, background.W));
        gl.Clear((uint)ClearBufferMask.DepthBufferBit);

        var marks = camera.Post && EffectChain.WantsCharacters;
        if (marks) buffers.BeginMarks();
        foreach (var item in list.Opaque) Painter.Draw(item);
        if (marks) buffers.EndMarks();
        if (Drawing.Surroundings.Sky is { } sky && background.W > 0) Painter.Draw(new(screen, sky, Matrix4x4.Identity));
        Features(When.AfterSky, frame);
        foreach (var item in list.Transparent) Painter.Draw(item);
    }

    static unsafe void Clear(Vector4 color) => Gpu.Gl.ClearBuffer(BufferKind.Color, 0, &color.X);

    void Finish(CameraFrame frame)
    {
        var start = Stopwatch.GetTimestamp();
        var buffers = now!;
        See(buffers, Output.Display);
        effects.Run(buffers, drawn!);
        buffers.BindOverlay();
        Gpu.Gl.ColorMask(true, true, true, true);
        Clear(Vector4.Zero);
        var (before, writes) = (Painter.Draws, Painter.DepthWrites);
        foreach (var item in list.Overlays) Painter.Draw(item);
        if (camera.Hooks) Drawing.RaiseSceneDrawn(camera);
        var overlaid = Painter.Draws > before;
        if (overlaid) buffers.ResolveOverlay();
        if (Painter.DepthWrites > writes) KeepDepth(buffers);

        var picture = Target();
        Encoder.Run(effects.Light, effects.Glow, overlaid ? buffers.Overlay : null, picture, camera.Post);
        if (camera.Post)
        {
            (frame.Target, frame.Depth) = (picture, buffers.Depth);
            Painter.Everywhere.Set("_CameraDepth", buffers.Depth);
            Painter.Everywhere.Set("_CameraOverlay", buffers.Overlay);
            picture.Bind();
            See(buffers, Output.Display);
            Features(When.AfterPost, frame);
        }
        GuidesStale = false;
        Stages.Count("guides", Stopwatch.GetElapsedTime(start).TotalMilliseconds);
    }

    // A copy of the depth costs a little, so it is made only where guides write some. That shows after the first time.
    void KeepDepth(CameraBuffers buffers)
    {
        if (guidesWriteDepth) buffers.RestoreDepth();
        else (guidesWriteDepth, spoilt) = (true, true);
    }

    RenderTexture Target()
    {
        if (camera.Target is { } target) return target;
        var (width, height) = (Math.Max(1, (int)camera.SizePx.X), Math.Max(1, (int)camera.SizePx.Y));
        if (own is { Released: false } && (own.Width, own.Height) == (width, height)) return own;
        own?.Release();
        return own = RenderTexture.Take(width, height, Format.Byte, "window");
    }

    void Features(When when, CameraFrame frame)
    {
        if (!camera.Hooks) return;
        Immediate.Open = true;
        foreach (var feature in Drawing.Features)
            if (feature.Active && feature.When == when)
                try { feature.Draw(frame); }
                catch (Exception e) { Log.Error($"{feature.GetType().Name} failed to draw", e); }
        Immediate.Open = false;
    }

    public void Dispose()
    {
        coarse?.Dispose();
        fine?.Dispose();
        effects.Release();
        own?.Release();
    }
}
