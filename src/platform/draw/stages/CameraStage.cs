using System.Diagnostics;
using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>
/// Renders one scene camera and caches its image. The scene (shadow maps, objects, sky) and the overlays are separate passes; each runs
/// only when one of its inputs has a newer version than its last run.
/// </summary>
/// <param name="maxSampledPixels">A larger picture is drawn in strips, which takes less memory. They cannot be drawn over later.</param>
sealed class CameraStage(Camera camera, int maxSampledPixels = int.MaxValue)
{
    const float GroundSlack = 0.02f;   // metres; soles may reach that far into the ground

    readonly SceneList list = new();
    readonly VisibleTriangles visible = new();
    readonly EffectChain effects = new(camera);
    readonly CameraFrame frame = new(camera);
    readonly DirectPicture direct = new(camera);
    readonly ShaderWarmUp warmUp = new();
    readonly HashSet<(LightKeywords, Output)> movingShaders = [];   // of the moving pictures so far
    bool onlyRenderersChanged;
    CameraBuffers? singleSampled;   // used during motion
    CameraBuffers? multisampled;    // used for full quality
    CameraBuffers? current;         // whichever of the two was rendered last; null if the picture was drawn directly
    Quality? drawn;
    long renderedVersion;
    long renderedOverlaysVersion;
    int renderedIdentity;
    bool overlaysWriteDepth;
    bool depthOverwritten;
    bool isOverlaid;                // whether there are overlays in the buffers
    Rect encodedArea;
    long encodedVersion;
    RenderTexture? ownTarget;

    public SceneList List => list;

    /// <summary>The rendered image: the camera's target, or an internal texture that the window shows.</summary>
    public RenderTexture? Picture => camera.Target ?? ownTarget;

    /// <summary>
    /// Evaluated for all cameras before any of them renders, so that objects hidden by one camera's callbacks do not invalidate the
    /// others.
    /// </summary>
    public bool SceneStale { get; private set; }
    public bool OverlaysStale { get; private set; }

    /// <summary>The quality of the last scene render; null if it has to be repeated for the overlays.</summary>
    public Quality? Drawn => current is { IsOverlayJagged: true } ? null : drawn;

    Vector2 SizePx => Vector2.Max(camera.SizePx, Vector2.One);

    bool IsCutout
    {
        get
        {
            foreach (var feature in Drawing.Features)
                if (feature.Active && feature.HidesBackground(camera)) return true;
            return false;
        }
    }

    bool IsOpaque => camera.Background.W >= 1 && !IsCutout;

    public void CheckForChanges(long overlaysVersion)
    {
        var newest = NewestVersion(out var identity, out var newestRenderer);
        onlyRenderersChanged = !SceneStale && drawn != null && newest <= renderedVersion && identity == renderedIdentity
            && !camera.RedrawRequested && Picture is { Released: false };
        SceneStale = !onlyRenderersChanged || newestRenderer > renderedVersion;
        OverlaysStale = camera.HasOverlays && overlaysVersion > renderedOverlaysVersion
            || camera.Post && Drawing.Volumes.Version > renderedOverlaysVersion;
        renderedIdentity = identity;
        camera.RedrawRequested = false;
    }

    // The version of everything but the renderers, which have their own.
    long NewestVersion(out int identity, out long newestRenderer)
    {
        var surroundings = Drawing.Surroundings;
        var newest = Math.Max(Math.Max(camera.Version, surroundings.Version), RenderFeature.LastChange);
        if (camera.Post)
        {
            var volumes = Drawing.Volumes;
            newest = Math.Max(newest, volumes.Get<EnvironmentLook>().Version);
            newest = Math.Max(newest, volumes.Get<CharacterLook>().Version);
            newest = Math.Max(newest, volumes.Get<ShadowLook>().Version);
            newest = Math.Max(newest, volumes.Get<ToonOutline>().Version);
        }
        // A sum is independent of order, which changes when callbacks hide objects temporarily.
        identity = HashCode.Combine(camera.SizePx, Drawing.CharacterLayers, camera.Post && EffectChain.NeedsMarks, IsCutout);
        foreach (var light in Light.All)
        {
            identity += HashCode.Combine(light.Id);
            newest = Math.Max(newest, light.Version);
        }
        newestRenderer = 0;
        foreach (var renderer in Renderer.All)
        {
            if ((camera.Mask >> renderer.Object.Layer & 1) == 0) continue;
            identity += HashCode.Combine(renderer.Id, renderer.Object.Layer);
            newestRenderer = Math.Max(newestRenderer, renderer.Version);
        }
        return newest;
    }

    /// <summary>
    /// Called after the whole frame is rendered, so that changes made by callbacks and by the rendering itself trigger no redraw.
    /// </summary>
    public void MarkUpToDate()
    {
        if (!SceneStale) renderedVersion = depthOverwritten ? 0 : Changes.Latest;
        depthOverwritten = false;
        if (!OverlaysStale) renderedOverlaysVersion = Changes.Latest;
    }

    /// <summary>Whether the last call of <see cref="DrawScene"/> has only compiled shaders, and the next one will go on.</summary>
    public bool IsWarmingUp => warmUp.IsPending;

    /// <summary>
    /// Renders the scene and the overlays. Returns false, keeping the old image, if <paramref name="interrupted"/> returns true, or if the
    /// picture can wait and shaders have to be compiled.
    /// </summary>
    public bool DrawScene(Quality quality, bool canWait = false, Func<bool>? interrupted = null)
    {
        using var group = Gpu.Group(camera.Object.Name);
        Drawing.RaiseBegin(camera);
        try
        {
            var start = Stopwatch.GetTimestamp();
            FoldingClothes.ShadeFolds(camera.Post ? 1 - Drawing.Volumes.Get<ToonOutline>().FlatSkin.Value : 1);
            list.Gather(camera, quality.AllAbove);
            var output = OutputFor(quality);
            var buffers = output == Output.Direct ? null : BuffersFor(quality);
            Drawing.Lights.Apply(camera, Drawing.Surroundings, quality);
            var isCompiling = canWait && !WarmUp(buffers, quality, output);
            if (isCompiling)
            {
                // A lower resolution can come later, but a movement must be seen.
                quality = quality with { Scale = 1 };
                output = OutputFor(quality);
                if (!IsCompiled(quality, output)) return false;
                buffers = output == Output.Direct ? null : BuffersFor(quality);
            }
            if (interrupted?.Invoke() == true) return false;
            do
            {
                DrawObjects(buffers, quality, output);
                if (interrupted?.Invoke() == true)
                {
                    if (buffers == current) buffers?.ReleaseSamples();   // They no longer belong to the picture that is shown.
                    return false;
                }
                buffers?.ResolveScene();
                effects.Invalidate();
                if (buffers is { IsInStrips: true }) DrawLinesAndOverlays(buffers, quality);
            }
            while (buffers?.MoveToNextStrip() == true);
            if (overlaysWriteDepth && buffers is { IsInStrips: false }) buffers.SaveDepth();
            Stages.Count("scene", Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            current = buffers;
            drawn = quality;
            if (!isCompiling) warmUp.Reset();
            if (quality.Draft) movingShaders.Add((Shader.Lights, output));
            SceneStale = false;
            DrawEffectsAndOverlays();
            return true;
        }
        finally { Drawing.RaiseEnd(camera); }
    }

    /// <summary>Renders only the effects and overlays, if the scene is cached without them.</summary>
    public void DrawOverlays()
    {
        if (current == null || current.AreSamplesReleased && effects.NeedSamples)
        {
            DrawAgain();
            return;
        }
        using var group = Gpu.Group(camera.Object.Name);
        Drawing.RaiseBegin(camera);
        DrawEffectsAndOverlays();
        Drawing.RaiseEnd(camera);
    }

    /// <summary>Renders an unchanged scene at its last quality, for a picture that is missing where it is needed.</summary>
    /// <remarks>A picture that was interrupted after a change of size has no quality yet. A better one follows.</remarks>
    public void DrawAgain() => DrawScene(drawn ?? Quality.Moving);

    // Returns false if the picture has to wait for further steps.
    bool WarmUp(CameraBuffers? buffers, Quality quality, Output output)
    {
        if (IsCompiled(quality, output) || !quality.Draft && buffers == current || drawn == null || Picture is not { Released: false })
            return true;
        warmUp.BeginStep(Shader.Lights, output);
        try { DrawObjects(buffers, quality, output); }
        finally { warmUp.EndStep(); }
        return !warmUp.IsPending;
    }

    // Moving pictures only wait for a lamp or an effect that needs other shaders for most objects.
    bool IsCompiled(Quality quality, Output output) => quality.Draft && movingShaders.Contains((Shader.Lights, output));

    Output OutputFor(Quality quality)
    {
        if (!quality.Draft) return Output.Linear;
        var matchesTarget = quality is { Samples: 1, Scale: 1 } && GetRenderTarget().Format == Format.Byte;
        // Lit glass can be brighter than white, and must be blended before that is clipped.
        var hasGlass = list.Transparent.Exists(static item => item.Material.Shader!.IsLit);
        return IsOpaque && matchesTarget && !hasGlass && effects.IsEmpty(quality) ? Output.Direct : Output.Draft;
    }

    CameraBuffers BuffersFor(Quality quality)
    {
        var size = SizePx * quality.Scale;
        var (width, height) = (Math.Max(1, (int)size.X), Math.Max(1, (int)size.Y));
        ref var buffers = ref (quality.Samples > 1 ? ref multisampled : ref singleSampled);
        if (buffers is { } existing)
        {
            if ((existing.Width, existing.Height, existing.Samples) == (width, height, quality.Samples)) return existing;
            if (current == existing) drawn = null;
            existing.Dispose();
        }
        return buffers = new(width, height, quality.Samples, maxSampledPixels / width, camera.Post ? EffectChain.SampleReachPx(height) : 0);
    }

    /// <summary>Frees what the cached image and its overlays do not need.</summary>
    public void ReleaseBuffers()
    {
        if (current != multisampled || current == null) return;
        singleSampled?.Dispose();
        singleSampled = null;
        direct.Release();
        current.ReleaseSamples();
    }

    void SetCameraUniforms(Vector2 sizePx, Output output)
    {
        var toView = camera.WorldToView;
        var transform = camera.Transform;
        Painter.Camera = CameraUniforms.Of(toView, camera.ViewToClip, transform.Position, transform.Forward,
            sizePx, camera.Near, camera.Far, camera.Orthographic);
        Painter.Output = output;
    }

    // Draws into the buffers, or directly into the camera's target or the window.
    void DrawObjects(CameraBuffers? buffers, Quality quality, Output output)
    {
        frame.Ground.FindFloor(list.Opaque, camera);
        var isCutout = IsCutout;
        var groundFirst = !isCutout && NothingIsBelowGround();
        var sizePx = buffers?.SizePx ?? SizePx;
        var area = new Rect(Vector2.Zero, sizePx);
        if (buffers != null) buffers.BindScene();
        else if (ShaderWarmUp.IsActive) direct.BindForWarmUp(GetRenderTarget(), !HasFeatures(When.AfterPost));
        else
        {
            var onlyObjectsChanged = onlyRenderersChanged && quality == drawn;
            area = direct.Bind(GetRenderTarget(), list, onlyObjectsChanged, groundFirst, !HasFeatures(When.AfterPost));
        }
        if (area.IsEmpty) return;
        if (ShaderWarmUp.IsActive) area = default;
        SetCameraUniforms(sizePx, output);
        // Several samples in a pixel would also see smaller triangles.
        if (Drawing.IsSoftware && buffers is not { Samples: > 1 } && !ShaderWarmUp.IsActive)
            visible.Begin(list.Opaque, camera.WorldToClip, sizePx, area);
        Scissor(area);
        DrawBackground(isCutout ? Vector4.Zero : camera.Background, output);
        if (groundFirst) DrawFeatures(When.AfterSky);
        Painter.Flush();
        visible.End();
        var needsMarks = camera.Post && EffectChain.NeedsMarks;
        if (needsMarks) buffers?.BeginMarks();
        DrawItems("opaque", list.Opaque);
        if (needsMarks) buffers?.EndMarks();
        if (!isCutout && !groundFirst) DrawFeatures(When.AfterSky);
        if (list.Transparent.Count > 0) DrawTransparent(output);
        if (buffers == null && !ShaderWarmUp.IsActive) direct.DrawOverlays(list);
        Gpu.Gl.Disable(EnableCap.ScissorTest);
    }

    static void Scissor(Rect area)
    {
        Gpu.Gl.Enable(EnableCap.ScissorTest);
        Gpu.Gl.Scissor((int)area.Min.X, (int)area.Min.Y, (uint)area.Size.X, (uint)area.Size.Y);
    }

    // These are always blended in linear light.
    void DrawTransparent(Output output)
    {
        if (output != Output.Direct)
        {
            DrawItems("transparent", list.Transparent);
            return;
        }
        Painter.Output = Output.Draft;
        DirectTarget.Encode(true);
        try { DrawItems("transparent", list.Transparent); }
        finally { DirectTarget.Encode(false); }
    }

    // Without colours, so that the sky, the ground and the objects themselves are only shaded where they can be seen.
    static void DrawDepth(ReadOnlySpan<DrawItem> items)
    {
        if (items.IsEmpty) return;
        using var group = Gpu.Group("depth");
        var gl = Gpu.Gl;
        gl.ColorMask(false, false, false, false);
        // The two shaders may round differently.
        gl.Enable(EnableCap.PolygonOffsetFill);
        foreach (var item in items)
        {
            gl.PolygonOffset(1 + item.DepthOffset, 1 + item.DepthOffset);
            Painter.DrawDepth(item);
        }
        gl.Disable(EnableCap.PolygonOffsetFill);
        gl.ColorMask(true, true, true, true);
    }

    static void DrawItems(string name, List<DrawItem> items)
    {
        using var group = Gpu.Group(name);
        foreach (var item in items) Painter.Draw(item);
    }

    /// <summary>
    /// Whether the objects would hide everything that the features draw behind them. Then these can come first, for the same reason as
    /// the sky.
    /// </summary>
    bool NothingIsBelowGround()
    {
        if (camera.Orthographic ? camera.Transform.Forward.Y > 0 : camera.Transform.Position.Y < 0) return false;
        foreach (var feature in Drawing.Features)
            if (feature is { Active: true, When: When.AfterSky, RisesAboveGround: true }) return false;
        foreach (var item in list.Opaque)
            if (item.Renderer!.WorldBounds.Min.Y < -GroundSlack) return false;
        return true;
    }

    // The sky comes first although objects cover parts of it: a software renderer fills it in while it transforms their triangles.
    void DrawBackground(Vector4 color, Output output)
    {
        var gl = Gpu.Gl;
        gl.ColorMask(true, true, true, true);
        gl.DepthMask(true);
        var rgb = output == Output.Direct ? color.AsVector3() : ColorSpace.ToLinear(color);
        var sky = color.W == 0 ? null : Drawing.Surroundings.Sky;
        var colors = SkyDome.IsFor(sky) ? 0 : ClearBufferMask.ColorBufferBit;   // the dome covers all of them
        Clear(new(rgb * color.W, color.W), colors | ClearBufferMask.DepthBufferBit);
        DrawDepth(list.Large);
        if (sky == null) return;
        using var group = Gpu.Group("sky");
        SkyDome.Draw(sky, isCovered: list.Large.Length > 0);
    }

    // Not with ClearBuffer, which has no effect on an offscreen window.
    static void Clear(Vector4 color, ClearBufferMask buffers)
    {
        Gpu.Gl.ClearColor(color.X, color.Y, color.Z, color.W);
        Gpu.Gl.Clear((uint)buffers);
    }

    void DrawEffectsAndOverlays()
    {
        var start = Stopwatch.GetTimestamp();
        var image = GetRenderTarget();
        var sizePx = current?.SizePx ?? SizePx;
        if (current != null) Encode(current, image);
        else direct.Finish(image);
        if (HasFeatures(When.AfterPost))
        {
            var depth = current?.Depth ?? direct.Depth;
            frame.Finished = (image, depth);
            Painter.Globals.Set("_CameraDepth", depth);
            image.Bind();
            SetCameraUniforms(sizePx, Output.Display);
            DrawFeatures(When.AfterPost);
            frame.Finished = null;
            direct.Invalidate();
        }
        OverlaysStale = false;
        Stages.Count("overlays", Stopwatch.GetElapsedTime(start).TotalMilliseconds);
    }

    // Runs the effects, and combines the result with the overlays in the image.
    void Encode(CameraBuffers buffers, RenderTexture image)
    {
        if (!buffers.IsInStrips) DrawLinesAndOverlays(buffers, drawn!);
        effects.Run(buffers, drawn!, IsOpaque);
        var change = FindChange(image);
        var bentOverlay = isOverlaid && camera.Post && Lens.Bends ? Lens.ApplyToOverlay(buffers.Overlay) : null;
        Encoder.Run(effects.Color, effects.Lines, effects.Glow, bentOverlay ?? (isOverlaid ? buffers.Overlay : null), image, change,
            camera.Post, drawn!.Draft);
        bentOverlay?.Release();
        encodedVersion = image.Version;
    }

    // These need the samples of the scene. The overlays get a layer of their own.
    void DrawLinesAndOverlays(CameraBuffers buffers, Quality quality)
    {
        SetCameraUniforms(buffers.SizePx, Output.Display);
        effects.FindLines(buffers, quality);
        buffers.BindOverlay();
        Gpu.Gl.ColorMask(true, true, true, true);
        Clear(Vector4.Zero, ClearBufferMask.ColorBufferBit);
        var drawsBefore = Painter.Draws;
        var depthWritesBefore = Painter.DepthWrites;
        DrawOverlayItems();
        isOverlaid = Painter.Draws > drawsBefore;
        if (isOverlaid) buffers.ResolveOverlay();
        // The overlays of a strip are drawn only once, together with its scene.
        if (Painter.DepthWrites > depthWritesBefore && !buffers.IsInStrips) PreserveDepth(buffers);
    }

    // Most of a picture without a background stays transparent. It changes only where objects are, or were in the last picture.
    Rect FindChange(RenderTexture image)
    {
        var before = image.Version == encodedVersion ? encodedArea : image.Whole;
        var isPartial = IsCutout && !isOverlaid && effects.IsEmpty(drawn!);
        encodedArea = isPartial ? list.FindCovered(camera.WorldToClip, image.Whole.Size) : image.Whole;
        return encodedArea.Join(before);
    }

    void DrawOverlayItems()
    {
        using var group = Gpu.Group("overlays");
        foreach (var item in list.Overlays) Painter.Draw(item);
        Drawing.RaiseSceneDrawn(camera);
    }

    // Saving the depth has a cost, so it starts only after an overlay was seen to write depth. That first time the scene is rendered
    // again.
    void PreserveDepth(CameraBuffers buffers)
    {
        if (overlaysWriteDepth) buffers.RestoreDepth();
        else
        {
            overlaysWriteDepth = true;
            depthOverwritten = true;
        }
    }

    RenderTexture GetRenderTarget()
    {
        if (camera.Target is { } target) return target;
        var (width, height) = ((int)SizePx.X, (int)SizePx.Y);
        if (ownTarget is { Released: false } && (ownTarget.Width, ownTarget.Height) == (width, height)) return ownTarget;
        ownTarget?.Release();
        ownTarget = RenderTexture.Take(width, height, Format.Byte, "window");
        ownTarget.Filter = Filter.Sharp;   // The window shows it pixel by pixel.
        return ownTarget;
    }

    bool HasFeatures(When when)
    {
        foreach (var feature in Drawing.Features)
            if (IsDrawn(feature, when)) return true;
        return false;
    }

    bool IsDrawn(RenderFeature feature, When when) =>
        camera.Hooks && (camera.Post || when != When.AfterPost) && feature.Active && feature.When == when && feature.AppliesTo(camera);

    void DrawFeatures(When when)
    {
        Immediate.Enabled = true;
        foreach (var feature in Drawing.Features)
        {
            if (!IsDrawn(feature, when)) continue;
            using var group = Gpu.Group(feature.GetType().Name);
            try { feature.Draw(frame); }
            catch (Exception e) { Log.Error($"{feature.GetType().Name} failed to draw", e); }
        }
        Immediate.Enabled = false;
    }

    public void Dispose()
    {
        singleSampled?.Dispose();
        multisampled?.Dispose();
        direct.Release();
        effects.Release();
        ownTarget?.Release();
    }
}
