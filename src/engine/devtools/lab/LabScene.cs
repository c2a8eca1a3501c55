using System.Numerics;
using Tovix.Platform;
using VuVOD;
using static Tovix3.Native.NativeBridge;

namespace Tovix3;

/// <summary>What a lab entry builds on: a panel for its controls, and a figure. Its UI and its routines end with its object.</summary>
public sealed class LabScene : Component
{
    const int MaxLoadFrames = 600;

    /// <summary>The root of the entry's canvas, which fills the window.</summary>
    public RectNode Root => field ??= CreateCanvas();

    /// <summary>A column at the right edge of the window.</summary>
    public RectNode Panel => field ??= CreatePanel();

    /// <summary>Adds a row with a slider from 0 to 1.</summary>
    public Slider AddSlider(string caption, float value)
    {
        var row = Panel.Row();
        row.Text(caption, cells: 2);
        return row.Slider(cells: 3, value);
    }

    /// <summary>Adds a figure to the scene, and passes it on once it has loaded.</summary>
    public void AddFigure(Action<Humanoid> loaded) => Start(LoadFigure(loaded));

    /// <summary>Calls the action in every frame for as long as the figure exists.</summary>
    public void EachFrame(Humanoid figure, Action update) => Start(Repeat(figure, update));

    static IEnumerator<Wait> LoadFigure(Action<Humanoid> loaded)
    {
        var existing = Ring.Get.GetGoEntities<ArchiveActor>().ToHashSet();
        Send(Method.AddActor, new AddActor { Id = "mira", Path = "ch/movable/mira" });
        for (var frame = 0; frame < MaxLoadFrames; frame++)
        {
            yield return Wait.Frame;
            if (Ring.Get.GetGoEntities<ArchiveActor>().Except(existing).FirstOrDefault() is not { } figure) continue;
            Send(Method.UnSelectObject, new UnSelectObject { Object = -1 });
            loaded(figure.Object.Below<Humanoid>()!);
            yield break;
        }
        Log.Error("The lab's figure did not load");
    }

    static IEnumerator<Wait> Repeat(Humanoid figure, Action update)
    {
        while (figure.Alive())
        {
            update();
            yield return Wait.Frame;
        }
    }

    RectNode CreateCanvas()
    {
        var root = RectNode.Make("labCanvas", Transform);
        root.Add<Canvas>(static canvas =>
        {
            canvas.Reference = new(TovixUtils.UIWidth, TovixUtils.UIHeight);
            canvas.Order = 2;
        });
        return root;
    }

    RectNode CreatePanel()
    {
        var panel = Root.Plate();
        panel.AnchorMin = panel.AnchorMax = panel.Pivot = new Vector2(1, 0.5f);
        panel.Anchored = new(-Grid.Gap, 0);
        return panel;
    }
}
