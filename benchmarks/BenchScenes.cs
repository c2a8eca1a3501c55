using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using static Tovix.Benchmarks.BenchHost;

namespace Tovix.Benchmarks;

/// <summary>Builds the scenes that the benchmarks draw, in the default sky and seen by the default camera.</summary>
static class BenchScenes
{
    public static void Empty()
    {
        Swing.End();
        Send(Method.SetViewMode, new SetViewMode { Mode = SetViewMode.Types.ViewMode.Default });
        Send(Method.LoadTovixScene, new LoadTovixScene(), reply: Method.LoadTovixSceneFinished);
        Rest();
    }

    /// <summary>Draws a still picture, as the program does before a drag. Moving ones reuse its occlusion and horizon.</summary>
    static void Rest()
    {
        Quality.Fixed = Quality.Still;
        Frame();
        Quality.Fixed = Quality.Moving;
    }

    /// <summary>Figures that fill two thirds of the view, as they do when an artist has added them.</summary>
    public static void Figures(int count)
    {
        Fill<ArchiveActor>(count, columns: 5, spacing: 0.9f, AddFigure);
        ShowAll();
    }

    static void ShowAll()
    {
        Send(Method.UpdateBoxShow, new UpdateBoxShow { SType = UpdateBoxShow.Types.ShowType.All });
        for (var i = 0; i < 120; i++) Loop.Step(1 / 60.0);   // until the view has flown there
        Rest();
    }

    /// <summary>With the middle figure selected.</summary>
    public static void FiguresWithSelection(int count)
    {
        Figures(count);
        Send(Method.SelectObject, new SelectObject { Object = SceneObject.All<ArchiveActor>().ElementAt(count / 2).index });
        for (var i = 0; i < 20; i++) Loop.Step(0.1);   // until the selection's flash has ended
    }

    /// <param name="place">A background, such as "room".</param>
    public static void FiguresIn(string place, int count)
    {
        Figures(count);
        Send(Method.AddScene, new AddScene { Id = place, Path = "bg/" + place });
        Settle();
    }

    public static void Props(string id, int count) => Fill<ArchiveProp>(count, columns: 20, spacing: 0.7f, _ =>
        NativeBridge.Send(Method.AddProp, new AddProp { Id = id, Path = "pro/" + id }));

    /// <summary>Props that fill the view.</summary>
    public static void PropsInView(string id, int count)
    {
        Props(id, count);
        ShowAll();
    }

    public static void ChairsAndFigures(int chairs, int figures)
    {
        Props("chair", chairs);
        for (var i = 0; i < figures; i++) AddFigure(i);
        RunUntil(() => SceneObject.All<ArchiveActor>().Count() == figures, $"{figures} figures");
    }

    static void AddFigure(int number)
    {
        var id = number % 2 == 0 ? "mira" : "tomo";
        NativeBridge.Send(Method.AddActor, new AddActor { Id = id, Path = "ch/movable/" + id });
    }

    /// <summary>Sets the nodes out in rows, from the origin away from the camera.</summary>
    static void Fill<T>(int count, int columns, float spacing, Action<int> add) where T : ArchiveBase
    {
        Empty();
        for (var i = 0; i < count; i++) add(i);
        RunUntil(() => SceneObject.All<T>().Count() == count, $"{count} nodes");
        var centerColumn = (Math.Min(count, columns) - 1) / 2f;
        foreach (var (i, node) in SceneObject.All<T>().Index())
            node.Transform.Position = new Vector3(i % columns - centerColumn, 0, -i / columns) * spacing;
        Settle();
    }

    static void Settle()
    {
        Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
        RunUntil(static () => LodGenerator.Pending == 0, "the levels of detail");
        Rest();
    }
}
