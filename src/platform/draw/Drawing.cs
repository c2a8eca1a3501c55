using System.Diagnostics;

namespace Tovix.Platform;

/// <summary>Renders all cameras and the window each frame, skipping whatever has not changed.</summary>
public static partial class Drawing
{
    const double RestSeconds = 0.15;
    const double MaxRestSeconds = 1;
    const double SceneChangeSeconds = 0.2;

    static readonly Dictionary<Camera, CameraStage> stages = [];
    static readonly List<Camera> uiCameras = [];
    static readonly List<WindowStage.SceneImage> sceneImages = [];
    static readonly WindowStage window = new();
    static readonly Func<bool> isInputWaiting = static () =>
    {
        Gpu.Finish();
        if (Input.HasUrgentEvents) return true;
        if (hasYielded || !Window.HasWork) return false;
        hasYielded = true;
        return true;
    };
    static readonly Lazy<bool> isSoftware = new(static () => QualitySteps.IsSoftware(Renderer()));
    static QualitySteps? steps;
    static double sceneChangedAt;
    static bool hasYielded;            // whether other threads' work has interrupted the refinement, which a host could do for ever
    static bool hasRefined;            // whether a still picture has just replaced a moving one in the window
    static double refinementSeconds;   // the duration of the last full-quality render
    static double camerasRemovedAt = double.MinValue;
    static long renderedVersion = -1;
    static long overlaysVersion;
    static long? awaitedView;          // the version of the cameras when the picture began to wait for folds

    /// <summary>Set by the UI layer.</summary>
    internal static ISheets? Sheets { get; set; }
    internal static LightSetup Lights { get; } = new();
    internal static SceneChanges SceneChanges { get; } = new();
    internal static bool IsSoftware => isSoftware.Value;

    /// <summary>
    /// Raised around every render of a camera, including overlay-only renders. A listener that hides objects in BeginCamera must show
    /// them again in EndCamera.
    /// </summary>
    public static event Action<Camera>? BeginCamera, EndCamera;
    /// <summary>Raised when overlays can be drawn; see <see cref="Immediate"/>.</summary>
    public static event Action<Camera>? SceneDrawn;

    internal static ScreenSpaceAmbientOcclusion Occlusion { get; } = new();
    /// <summary>The features that are used while no <see cref="Pipeline"/> is set.</summary>
    public static List<RenderFeature> BuiltInFeatures { get; } = [new GroundShadow(), Occlusion];
    public static List<RenderFeature> Features => Pipeline?.Features ?? BuiltInFeatures;

    /// <summary>The active set of render features, or null for the built-in ones.</summary>
    public static RenderPipeline? Pipeline { get; set => Changes.Set(ref field, value, ref RenderFeature.LastChange); }

    public static VolumeStack Volumes { get; } = new();
    public static Surroundings Surroundings { get; } = new();
    /// <summary>A layer mask: if bit n is set, renderers on layer n count as characters.</summary>
    public static uint CharacterLayers { get; set; }

    /// <summary>Renders only the frames that a capture waits for. For the start, and for tests that ignore the picture.</summary>
    public static bool CapturesOnly { get; set; }

    /// <summary>Finds a feature whose type name contains the text.</summary>
    public static RenderFeature? Feature(string partOfTypeName) => Features.Find(f => f.GetType().Name.Contains(partOfTypeName));

    /// <summary>
    /// Schedules a redraw of the overlays. They can depend on any state, so this is called after every command and every input event
    /// that the UI did not consume.
    /// </summary>
    public static void InvalidateOverlays() => overlaysVersion = Changes.Next();

    /// <summary>A full-quality render is due soon, or still appearing, so the main loop must not sleep for long.</summary>
    internal static bool RefinementPending { get => field || window.IsFading; private set; }

    /// <summary>Renders what has changed. Returns true if the frame is at full quality.</summary>
    internal static bool Draw()
    {
        if (!Window.IsOpen) return true;
        steps ??= new(IsSoftware);
        foreach (ref readonly var e in Input.Events)
            if (!e.Taken)
            {
                InvalidateOverlays();
                break;
            }
        var captureRequested = Routines.PictureWanted;
        if (CapturesOnly && !captureRequested) return true;
        DeferredTexture.WaitForAll(captureRequested || Quality.Fixed != null);
        if (Changes.Latest == renderedVersion && !captureRequested && !RefinementPending && Quality.Fixed == null) return true;

        var start = Stopwatch.GetTimestamp();
        Gpu.DeleteFreedObjects();
        hasRefined = false;
        var moving = DrawCameras(captureRequested);
        if (moving || hasRefined) window.Fade(hasRefined && !moving);
        if (BetweenScenes && !captureRequested)
        {
            renderedVersion = -1;
            return true;
        }
        if (window.Draw(SceneImages(), uiCameras, IsSoftware))
        {
            if (moving && Quality.Fixed == null)
            {
                Gpu.Finish();
                steps.AddFrameTime(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            }
            Window.Swap();
        }
        foreach (var stage in stages.Values) stage.MarkUpToDate();
        renderedVersion = Camera.All.Exists(static c => c is { RedrawRequested: true, Interface: false }) ? -1 : Changes.Latest;
        return !RefinementPending && !FoldingClothes.IsAnySettling;
    }

    /// <summary>True for a few frames while scenes are switched. The window keeps its last image meanwhile, to avoid a flash.</summary>
    static bool BetweenScenes
    {
        get
        {
            camerasRemovedAt = Camera.All.Count > 0 ? double.MaxValue : Math.Min(camerasRemovedAt, Clock.Now);
            return Camera.All.Count == 0 && Clock.Now - camerasRemovedAt < SceneChangeSeconds;
        }
    }

    /// <summary>Whether a still picture is due, or something has moved since a given time, so that it will come later.</summary>
    internal static bool IsRefinementDue(double since) =>
        Clock.Now - sceneChangedAt >= SecondsToRefinement || sceneChangedAt > since + RestSeconds;

    // Offscreen, where the clock does not follow real time, scripts could not foresee a delay that depends on it.
    static double SecondsToRefinement => Window.Offscreen ? RestSeconds : RefinementDelay(refinementSeconds);

    /// <summary>
    /// A picture that takes long waits half as long as it takes, so that a short pause does not block the program. The limit is for a
    /// computer that slept or was busy during the last one.
    /// </summary>
    internal static double RefinementDelay(double lastRefinementSeconds) =>
        Math.Clamp(lastRefinementSeconds / 2, RestSeconds, MaxRestSeconds);

    static string Renderer()
    {
        _ = Gpu.Gl;   // the first access initializes the GL context
        return Prefs.Get("quality", "") is { Length: > 0 } wanted ? wanted : Gpu.Renderer;
    }

    /// <summary>Returns true if the scene was rendered at the reduced quality used during motion.</summary>
    static bool DrawCameras(bool captureRequested)
    {
        SyncStages();
        foreach (var renderer in Platform.Renderer.All) renderer.Prepare();
        foreach (var renderer in Platform.Renderer.All) renderer.ReportChange(SceneChanges);
        var changed = false;
        foreach (var stage in stages.Values)
        {
            stage.CheckForChanges(overlaysVersion);
            changed |= stage.SceneStale;
        }
        // Folds are no reason for another coarse picture.
        var hasNewFolds = FoldingClothes.TakeArrival();
        var isHeld = AwaitsFolds() && !captureRequested && Quality.Fixed == null;
        if (changed && !hasNewFolds && !isHeld)
        {
            sceneChangedAt = Clock.Now;
            hasYielded = false;
        }
        var still = Quality.Fixed ?? steps!.Still;
        var isResting = (!changed || hasNewFolds) && !FoldingClothes.IsAnySettling && Clock.Now - sceneChangedAt >= SecondsToRefinement;
        var wanted = captureRequested || isResting ? still : Quality.Fixed ?? steps!.Moving;

        RefinementPending = false;
        foreach (var camera in Camera.All)
        {
            if (camera.Interface)
            {
                if (camera.Target is { } target) window.DrawInto(camera, target);
                continue;
            }
            if (!stages.TryGetValue(camera, out var stage)) continue;   // enabled by a callback; it renders next frame
            if (camera.Target is { Released: true }) continue;
            var keepsPicture = isHeld && stage.Picture is { Released: false };
            RefinementPending |= keepsPicture || !DrawScene(stage, camera, wanted, still, captureRequested, isResting);
        }
        if (changed) MarkSeen();
        return changed && wanted != still && !isHeld;
    }

    /// <summary>Whether the last picture stays until clothes have folded. A view that goes on moving does not wait for them.</summary>
    static bool AwaitsFolds()
    {
        if (!FoldingClothes.HoldsPicture)
        {
            awaitedView = null;
            return false;
        }
        var view = 0L;
        foreach (var camera in Camera.All)
            if (!camera.Interface) view = Math.Max(view, camera.Version);
        awaitedView ??= view;
        return view == awaitedView;
    }

    /// <summary>Returns false if a full-quality render is still pending.</summary>
    static bool DrawScene(CameraStage stage, Camera camera, Quality wanted, Quality still, bool captureRequested, bool isResting)
    {
        var isDrawn = true;
        try
        {
            // An existing full-quality image is kept, so that hovering over gizmos does not degrade the scene.
            if (stage.SceneStale || stage.Drawn != still && wanted == still)
            {
                var canWait = !captureRequested && Quality.Fixed == null;
                // Input interrupts a refinement so that it is handled in the next frame; the refinement restarts afterwards.
                var interruptible = canWait && wanted == still && (isResting || !stage.SceneStale);
                var start = Stopwatch.GetTimestamp();
                var wasMoving = stage.Drawn is { Draft: true };
                isDrawn = stage.DrawScene(wanted, canWait, interruptible ? isInputWaiting : null);
                hasRefined |= isDrawn && interruptible && wasMoving && !Window.Offscreen;
                if (isDrawn && interruptible)
                {
                    refinementSeconds = Stopwatch.GetElapsedTime(start).TotalSeconds;
                    hasYielded = false;
                }
                if (!isDrawn && (!stage.IsWarmingUp || Input.HasUrgentEvents)) sceneChangedAt = Clock.Now;
            }
            else if (stage.OverlaysStale)
            {
                stage.DrawOverlays();
                if (stage.Drawn == null) sceneChangedAt = Clock.Now;
            }
        }
        catch (Exception e) { Log.Error($"{camera} could not draw", e); }
        return isDrawn && stage.Drawn == still && !stage.IsWarmingUp;
    }

    static void SyncStages()
    {
        uiCameras.Clear();
        foreach (var camera in Camera.All)
            if (!camera.Interface) { if (!stages.ContainsKey(camera)) stages.Add(camera, new(camera)); }
            else if (camera.Target == null) uiCameras.Add(camera);
        if (stages.Count + uiCameras.Count == Camera.All.Count) return;
        foreach (var (camera, stage) in stages)
            if (!camera.IsOn || camera.Interface)
            {
                if (camera.Alive()) TakeFromWindow();
                stage.Dispose();
                stages.Remove(camera);
            }
    }

    /// <summary>Returns the images of the scene cameras without a target, which are the bottom layers of the window.</summary>
    static List<WindowStage.SceneImage> SceneImages()
    {
        sceneImages.Clear();
        foreach (var camera in Camera.All)
            if (camera.Target == null && stages.GetValueOrDefault(camera)?.Picture is { } image)
                sceneImages.Add(new(image, camera.PixelRect));
        return sceneImages;
    }

    static void MarkSeen()
    {
        foreach (var renderer in Platform.Renderer.All) renderer.ShownLevels = 0;
        foreach (var stage in stages.Values) stage.List.MarkShownLevels();
    }

    /// <summary>
    /// Frees the memory that only the next still picture needs, which takes some 50 ms longer then. The pictures themselves stay.
    /// </summary>
    public static void ReleaseBuffers()
    {
        if (!Window.IsOpen) return;
        foreach (var stage in stages.Values) stage.ReleaseBuffers();
        Lights.ReleaseUnusedMaps();
        Sheets?.Release();
        RenderTexture.DropUnused(maxIdleFrames: 0);
        Gpu.DeleteFreedObjects();
        Gpu.Gl.ReleaseShaderCompiler();
        if (!IsSoftware) return;
        Shader.ReleaseStillPrograms();
        ReleasePasses();
    }

    // A software renderer works on several passes at once. It keeps the triangles and textures of each, also after it has finished, until
    // another pass takes its place. So this draws more passes than it is likely to have had.
    static void ReleasePasses()
    {
        const int Passes = 8;
        for (var i = 0; i < Passes; i++)
        {
            window.Invalidate();
            window.Draw(SceneImages(), uiCameras, software: true);
            Gpu.Gl.Flush();
        }
        Window.Swap();   // Drivers only look for a new window size in the first pass after a swap.
    }

    /// <summary>Returns the draw list of a camera's last render.</summary>
    internal static SceneList? ListOf(Camera camera) => stages.GetValueOrDefault(camera)?.List;

    /// <summary>Reads back the current contents of the window, including the UI.</summary>
    public static Pixels ReadWindow()
    {
        TakeFromWindow();
        var size = Window.SizePx;
        var image = RenderTexture.Take((int)size.X, (int)size.Y, Format.Byte, "window");
        WindowStage.Compose(image.Framebuffer, SceneImages(), uiCameras, new(System.Numerics.Vector2.Zero, size));
        var pixels = image.Read();
        image.Release();
        return pixels;
    }

    /// <summary>
    /// Draws the image that exists only in the window into its texture, where others can read it. The window itself needs that too, unless
    /// the image is still its <paramref name="backdrop"/> and the interface has not been laid over it.
    /// </summary>
    internal static void TakeFromWindow(RenderTexture? backdrop = null)
    {
        WindowTarget.Backdrop = null;
        foreach (var stage in stages.Values)
            if (stage.Picture is { IsInWindow: true, Released: false } image && (image != backdrop || !WindowTarget.IsBare))
                Guard.Run("An image of the window", stage, static stage => stage.DrawAgain());
    }

    internal static void RaiseBegin(Camera camera)
    {
        Camera.Current = camera;
        Guard.Raise(BeginCamera, camera);
    }

    internal static void RaiseEnd(Camera camera)
    {
        Guard.Raise(EndCamera, camera);
        Camera.Current = null;
    }

    internal static void RaiseSceneDrawn(Camera camera)
    {
        Immediate.Enabled = !camera.Interface;
        if (camera.Hooks) Guard.Raise(SceneDrawn, camera);
        camera.RaiseGuides();
        Immediate.Enabled = false;
    }
}
