using System.Diagnostics;
using Tovix.Platform;
using Zarn;

namespace RuruzAdi;

/// <summary>A few developer switches: the toolkit camera's orbit mode, the render pipeline, and a test load of a package.</summary>
public sealed class MainUIView : Component
{
    const string OrbitCaption = "环绕";
    const string TestPackage = "ch_001_rig";

    public static float loadingTime { get; private set; }

    public Label? orbitText;
    public RenderPipeline? toonPipe;
    public RenderPipeline? realPipe;

    public bool isOrbit { get; private set; } = true;

    /// <summary>Adds the view with its buttons. The toon pipeline is the current one without the shadow on the ground.</summary>
    public static MainUIView Build(RectNode parent)
    {
        var root = parent.Row();
        var view = root.Add<MainUIView>();
        view.realPipe = Drawing.Pipeline;
        view.toonPipe = new("toon", Drawing.Features.FindAll(static feature => feature is not GroundShadow));
        var orbit = root.Button(OrbitCaption);
        view.orbitText = orbit.Object.Below<Label>();
        orbit.Clicked += view.ChangeOrbit;
        root.Button("Toon").Clicked += view.OnToon;
        root.Button("Real").Clicked += view.OnReal;
        root.Button("Load").Clicked += () => view.LoadTest()?.Close();
        root.Button("2D").Clicked += view.Change2D;
        return view;
    }

    public void OnShow() => Object.Active = true;
    public void OnHide() => Object.Active = false;

    public void Change2D()
    {
        EventManager.Post(UIEvent.SHOW_MAIN_UI_VIEW, false);
        EventManager.Post(UIEvent.SHOW_PAINT_VIEW, true);
    }

    public void ChangeOrbit()
    {
        isOrbit = !isOrbit;
        orbitText?.Text = isOrbit ? OrbitCaption : "FPS";
        ZarnFocusCamera.Get?.isOrbit = isOrbit;
    }

    public void OnToon()
    {
        Drawing.Pipeline = toonPipe;
        var now = DateTime.UtcNow;
        loadingTime = now.Second;
        LogTools.Log($"{loadingTime}");
        LogTools.Log($"{now}");
        LogTools.Log($"{loadingTime}");
    }

    public void OnReal()
    {
        loadingTime = (float)Clock.Now;
        var start = Stopwatch.GetTimestamp();   // not the clock, which stands still within a frame
        Drawing.Pipeline = realPipe;
        LogTools.Log($"{Stopwatch.GetElapsedTime(start).TotalSeconds}");
    }

    /// <summary>Opens the test package from the shipped files. Returns null if the developer has not put one there.</summary>
    public Package? LoadTest()
    {
        var path = Path.Combine(Paths.Shipped, TestPackage);
        if (File.Exists(path)) return Package.Open(path);
        EventManager.Tips($"There is no test package {TestPackage} among the program's files");
        return null;
    }
}
