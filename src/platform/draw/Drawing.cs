using System.Diagnostics;

namespace Tovix.Platform;

/// <summary>Draws all cameras and the window, and of these only what has changed.</summary>
public static partial class Drawing
{
    const double RestSeconds = 0.15, SceneChangeSeconds = 0.2;

    static readonly Dictionary<Camera, CameraStage> stages = [];
    static readonly List<Camera> interfaces = [];
    static readonly WindowStage window = new();
    static readonly Func<bool> never = static () => false, urgent = static () => { Gpu.Gl.Finish(); return Input.HasUrgentEvents; };
    static QualitySteps? steps;
    static double sceneChanged, camerasGone = double.MinValue;
    static long settled = -1, stirred;
    static bool software;

    /// <summary>Set by the interface.</summary>
    internal static ISheets? Sheets { get; set; }
    internal static LightSetup Lights { get; } = new();

    /// <summary>Around each picture of each camera, also when only its guides are drawn anew. What hooks hide they show again at the end.</summary>
    public static event Action<Camera>? BeginCamera, EndCamera;
    /// <summary>The time for overlays: see <see cref="Immediate"/>.</summary>
    public static event Action<Camera>? SceneDrawn;

    internal static ScreenSpaceAmbientOcclusion Occlusion { get; } = new();
    public static List<RenderFeature> Features { get; } = [new GroundShadow(), Occlusion];
    public static VolumeStack Volumes { get; } = new();
    public static Surroundings Surroundings { get; } = new();
    /// <summary>Bit n: renderers on layer n are characters.</summary>
    public static uint CharacterLayers { get; set; }

    /// <summary>By a part of its type's name.</summary>
    public static RenderFeature? Feature(string partOfTypeName) => Features.Find(f => f.GetType().Name.Contains(partOfTypeName));

    /// <summary>Guides read what they like, so they are drawn again after every command and every event that the interface left.</summary>
    public static void InvalidateOverlays() => stirred = Changes.Next();

    /// <summary>A still picture is due soon: the loop must not sleep long.</summary>
    internal static bool RefinementPending { get; private set; }

    /// <summary>Draws what has changed; true when the frame is a still picture.</summary>
    internal static bool Draw()
    {
        if (!Window.IsOpen) return true;
        steps ??= new(software = QualitySteps.IsSoftware(Renderer()));
        foreach (ref readonly var e in Input.Events)
            if (!e.Taken) { InvalidateOverlays(); break; }
        var asked = Routines.PictureWanted;
        if (Changes.Latest == settled && !asked && !RefinementPending && Quality.Fixed == null) return true;

        var start = Stopwatch.GetTimestamp();
        Gpu.Tidy();
        var moving = DrawCameras(asked);
        if (BetweenScenes && !asked)
        {
            settled = -1;
            return true;
        }
        if (window.Draw(Lowest(), interfaces, software))
        {
            if (moving && Quality.Fixed == null)
            {
                Gpu.Gl.Finish();
                steps.Took(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            }
            Window.Swap();
        }
        foreach (var stage in stages.Values) stage.Settle();
        settled = Camera.All.Any(static c => c is { Wanted: true, Interface: false }) ? -1 : Changes.Latest;
        return !RefinementPending;
    }

    /// <summary>The old scene has gone and the new one comes in a frame or two: the window keeps its picture, or it would flash.</summary>
    static bool BetweenScenes
    {
        get
        {
            camerasGone = Camera.All.Count > 0 ? double.MaxValue : Math.Min(camerasGone, Clock.Now);
            return Camera.All.Count == 0 && Clock.Now - camerasGone < SceneChangeSeconds;
        }
    }

    static string Renderer()
    {
        _ = Gpu.Gl;   // opens with the first call
        return Prefs.Get("quality", "") is { Length: > 0 } wanted ? wanted : Gpu.Renderer;
    }

    /// <summary>True when a moving picture was drawn.</summary>
    static bool DrawCameras(bool asked)
    {
        Prepare();
        foreach (var stage in stages.Values) stage.Look(stirred);
        var changed = stages.Values.Any(static s => s.SceneStale);
        if (changed) sceneChanged = Clock.Now;
        var still = Quality.Fixed ?? steps!.Still;
        var wanted = asked || !changed && Clock.Now - sceneChanged >= RestSeconds ? still : Quality.Fixed ?? steps!.Moving;

        RefinementPending = false;
        foreach (var camera in Camera.All)
        {
            if (camera.Interface)
            {
                if (camera.Target is { } target) window.DrawInto(camera, target);
                continue;
            }
            if (!stages.TryGetValue(camera, out var stage)) continue;   // switched on by a hook: the next frame's
            if (camera.Target is { Released: true }) continue;
            RefinementPending |= !DrawScene(stage, camera, wanted, still, asked);
        }
        if (changed) MarkSeen();
        return changed && wanted != still;
    }

    /// <summary>False while a finer picture is to come.</summary>
    static bool DrawScene(CameraStage stage, Camera camera, Quality wanted, Quality still, bool asked)
    {
        try
        {
            // What is finer than wanted stays: moving over guides does not coarsen the scene.
            if (stage.SceneStale || stage.Drawn != still && wanted == still)
            {
                // A press acts in the next frame, and the picture is begun anew after it.
                var mayStop = wanted == still && !stage.SceneStale && !asked && Quality.Fixed == null;
                if (!stage.DrawScene(wanted, mayStop ? urgent : never)) sceneChanged = Clock.Now;
            }
            else if (stage.GuidesStale) stage.DrawGuides();
        }
        catch (Exception e) { Log.Error($"{camera} could not draw", e); }
        return stage.Drawn == still;
    }

    static void Prepare()
    {
        interfaces.Clear();
        foreach (var camera in Camera.All)
            if (!camera.Interface) { if (!stages.ContainsKey(camera)) stages.Add(camera, new(camera)); }
            else if (camera.Target == null) interfaces.Add(camera);
        if (stages.Count + interfaces.Count == Camera.All.Count) return;
        foreach (var (camera, stage) in stages)
            if (!camera.IsOn || camera.Interface)
            {
                stage.Dispose();
                stages.Remove(camera);
            }
    }

    /// <summary>The first scene camera without a target lies under everything else in the window.</summary>
    static RenderTexture? Lowest()
    {
        foreach (var camera in Camera.All)
            if (!camera.Interface && camera.Target == null) return stages.GetValueOrDefault(camera)?.Picture;
        return null;
    }

    static void MarkSeen()
    {
        foreach (var renderer in Platform.Renderer.All) renderer.Seen = false;
        foreach (var stage in stages.Values)
            foreach (var renderer in stage.List.Seen) renderer.Seen = true;
    }

    /// <summary>What a camera's last picture was drawn from.</summary>
    internal static SceneList? ListOf(Camera camera) => stages.GetValueOrDefault(camera)?.List;

    /// <summary>The whole window as it is now, menus included.</summary>
    public static Pixels ReadWindow()
    {
        var size = Window.SizePx;
        var picture = RenderTexture.Take((int)size.X, (int)size.Y, Format.Byte, "window");
        WindowStage.Compose(picture.Framebuffer, Lowest(), interfaces, new(System.Numerics.Vector2.Zero, size));
        var pixels = picture.Read();
        picture.Release();
        return pixels;
    }

    internal static void RaiseBegin(Camera camera) => Guard.Raise(BeginCamera, camera);
    internal static void RaiseEnd(Camera camera) => Guard.Raise(EndCamera, camera);

    internal static void RaiseSceneDrawn(Camera camera)
    {
        Immediate.Open = !camera.Interface;
        Guard.Raise(SceneDrawn, camera);
        Immediate.Open = false;
    }
}
