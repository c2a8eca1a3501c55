using System.Numerics;

namespace Tovix.Platform;

/// <summary>Shows one of several options; a click opens the list of all, which closes at a press elsewhere.</summary>
public sealed class Dropdown : Control, IPointerDown, IPointerClick
{
    int value;
    RectNode? list;
    Canvas? resizing;

    public event Action<int>? Changed;

    /// <summary>Shows the chosen option.</summary>
    [Template] public Label? View { get; set { field = value; Show(); } }
    [Template] public List<string> Options { get; set { field = value; Show(); } } = [];
    /// <summary>An index into the options.</summary>
    [Template] public int Value { get => value; set => Set(value, notify: true); }

    public void SetSilently(int value) => Set(value, notify: false);
    public override void DropListeners() => Changed = null;

    void Set(int wanted, bool notify)
    {
        wanted = Math.Clamp(wanted, 0, Math.Max(0, Options.Count - 1));
        if (wanted == value) return;
        value = wanted;
        Show();
        if (notify) Listeners.Call(Changed, value);
    }

    void Show()
    {
        if (View.Alive()) View.Text = value < Options.Count ? Options[value] : "";
    }

    void IPointerDown.PointerDown(PointerEvent e) { }

    void IPointerClick.PointerClick(PointerEvent e)
    {
        if (!Interactable) return;
        if (list.Alive()) Close();
        else Open();
    }

    // On top of everything, under the control where there is room, else above it.
    void Open()
    {
        if (Options.Count == 0 || Object.Above<Canvas>() is not { } canvas) return;
        var root = (RectNode)canvas.Transform;
        list = root.Plate();
        list.Get<Image>()!.Color = Look.Black;   // it lies on other texts
        var rows = (int)Math.Max(1, (root.Size.Y / 2 - 2 * Grid.Gap) / Grid.Step);
        var content = Options.Count <= rows ? list : Scrolling(list, rows);
        for (var i = 0; i < Options.Count; i++) AddOption(content, i);
        Layout.Now(list);

        var (own, box) = (Node.WorldBox, list.WorldBox);
        var gap = Grid.Gap * root.WorldScale.X;
        var under = own.Min.Y - gap - box.Size.Y;
        var low = new Vector2(own.Min.X - gap, under >= 0 ? under : own.Max.Y + gap);
        low.X = Math.Clamp(low.X, 0, Math.Max(0, Canvas.WindowPx.X - box.Size.X));
        list.Position += new Vector3(low - box.Min, 0);
        UiEvents.Pressed += CloseElsewhere;
        (resizing = canvas).Resized += CloseAtResize;
    }

    void CloseAtResize(bool upright) => Close();

    RectNode Scrolling(RectNode plate, int rows)
    {
        var view = plate.New("options");
        view.Size = new(Node.Size.X, Grid.Wide(rows));
        view.Add<Image>(i => { i.Color = default; i.HitTarget = true; });
        var content = view.Row(column: true);
        content.AnchorMin = content.AnchorMax = content.Pivot = Vector2.UnitY;
        view.Add<ScrollView>(s => { s.Viewport = view; s.Content = content; });
        return content;
    }

    void AddOption(RectNode content, int index)
    {
        var option = content.Button(Options[index]);
        option.Node.Size = new(Node.Size.X, Grid.Cell);
        option.Face!.Color = index == value ? Look.Lit : Look.Dark;
        option.Clicked += () =>
        {
            Close();
            Value = index;
        };
    }

    void CloseElsewhere(RectNode? hit)
    {
        if (hit == null || !hit.IsWithin(Transform) && !(list.Alive() && hit.IsWithin(list))) Close();
    }

    void Close()
    {
        UiEvents.Pressed -= CloseElsewhere;
        if (resizing != null) resizing.Resized -= CloseAtResize;
        list?.Object.Destroy();
        list = null;
    }

    protected override void TurnedOff() => Close();
}
