using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using VuVOD;
using static Tovix3.Native.NativeBridge;

namespace Tovix3;

/// <summary>What a lab entry builds on: a panel for its controls, and a figure. Its UI and its routines end with its object.</summary>
public sealed class LabScene : Component
{
    const int MaxLoadFrames = 600;

    readonly List<BaseView> views = [];

    /// <summary>Raised when the entry ends, so that it can undo what it has changed outside its object.</summary>
    public event Action? Closed;

    /// <summary>The entry's own object and those of the views that it has opened.</summary>
    public IEnumerable<SceneObject> Contents => [Object, .. views.Where(static view => view.Alive()).Select(static view => view.Object)];

    /// <summary>The root of the entry's canvas, which fills the window.</summary>
    public RectNode Root => field ??= CreateCanvas(order: 2);

    /// <summary>A column at the right edge of the window.</summary>
    public RectNode Panel => field ??= CreatePanel();

    /// <summary>A column beside the toolbar, for entries whose views take the right edge.</summary>
    public RectNode LeftPanel => field ??= Root.New("leftPanel").AsWindow(Vector2.UnitY, LegacyWindow.BesideToolbar);

    /// <summary>Adds a row with a slider from 0 to 1.</summary>
    public Slider AddSlider(string caption, float value)
    {
        var row = Panel.Row();
        row.Text(caption, cells: 2);
        return row.Slider(cells: 3, value);
    }

    /// <summary>Adds a plain mesh to the scene.</summary>
    public Transform AddShape(Mesh mesh, Vector3 position, Vector4 color)
    {
        var material = new Material("Lit", "lab");
        material.Set("_BaseColor", color);
        var shape = new SceneObject(mesh.Name, Transform);
        shape.Transform.Position = position;
        shape.Add<MeshRenderer>(renderer =>
        {
            renderer.Mesh = mesh;
            renderer.Materials = [material];
        });
        return shape.Transform;
    }

    /// <summary>Adds a figure to the scene, and passes it on once it has loaded.</summary>
    public void AddFigure(Action<Humanoid> loaded) => Start(LoadFigure(loaded));

    /// <summary>Adds a figure, selects it and passes it on.</summary>
    public void AddSelectedFigure(Action<ArchiveActor> loaded) => AddFigure(figure =>
    {
        var actor = figure.Object.Above<ArchiveActor>()!;
        Send(Method.SelectObject, new SelectObject { Object = actor.index });
        loaded(actor);
    });

    /// <summary>Selects a node, and calls back once it is selected.</summary>
    public void SelectThen(ArchiveBase node, Action selected)
    {
        Send(Method.SelectObject, new SelectObject { Object = node.index });
        Start(AfterCommands(selected));
    }

    /// <summary>Creates and shows a view, which is destroyed with the entry.</summary>
    public T Show<T>() where T : BaseView
    {
        var view = BaseView.CreateView<T>()!;
        views.Add(view);
        view.OnShow();
        return view;
    }

    /// <summary>Shows a view that can hide itself, and adds a button that shows it again.</summary>
    public void ShowWithButton<T>() where T : BaseView => LeftPanel.Button("Open panel", cells: 3).Clicked += Show<T>().OnShow;

    /// <summary>Lists views by caption and opens the first. Choosing another one closes the previous one.</summary>
    public void ShowOneOf(params (string Caption, Func<BaseView> Open)[] choices)
    {
        var shown = choices[0].Open();
        new ChoiceList(LeftPanel, cells: 3, choices.Length).Show(choices, static choice => choice.Caption, choice =>
        {
            shown.OnHide();
            shown.Dispose();
            shown = choice.Open();
        }, chosen: 0);
    }

    /// <summary>
    /// Has a manager open its view, and adds a button that opens it again, at the upper left or in the panel. The view is destroyed with
    /// the entry.
    /// </summary>
    public void ShowByEvent<T>(EventKey<bool> showKey, string caption, bool isInPanel = false) where T : BaseView
    {
        var button = (isInPanel ? Panel : Root).Button(caption, cells: 2);
        if (!isInPanel)
        {
            button.Node.AnchorMin = button.Node.AnchorMax = button.Node.Pivot = Vector2.UnitY;
            button.Node.Anchored = LegacyWindow.BesideToolbar + new Vector2(0, Grid.Step);
        }
        button.Clicked += Open;
        Open();

        void Open()
        {
            EventManager.Post(showKey, true);
            views.AddRange(SceneObject.All<T>().Except(views));
        }
    }

    protected override void Destroyed()
    {
        foreach (var view in views)
            if (view.Alive()) view.Dispose();
        Guard.Raise(Closed);
    }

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

    static IEnumerator<Wait> AfterCommands(Action action)
    {
        yield return Wait.Frame;
        action();
    }

    static IEnumerator<Wait> Repeat(Humanoid figure, Action update)
    {
        while (figure.Alive())
        {
            update();
            yield return Wait.Frame;
        }
    }

    internal RectNode CreateCanvas(int order)
    {
        var root = RectNode.Make("labCanvas", Transform);
        root.Add<Canvas>(canvas =>
        {
            canvas.Reference = new(TovixUtils.UIWidth, TovixUtils.UIHeight);
            canvas.Order = order;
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
