/*
 * Keeps a selected index, shows its text in View and builds a temporary list of options on each
 * opening. All changes of the index go through Set, which clamps, updates the label and then
 * notifies. Open adds listeners for presses and resizes, and Close removes them and destroys the
 * list, so every way of closing must go through Close.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>Shows the selected option. A click opens the list of options, and a press outside closes it.</summary>
public sealed class Dropdown : Control, IPointerDown, IPointerClick
{
    int value;
    RectNode? list;
    Canvas? resizing;

    public event Action<int>? Changed;

    /// <summary>The label that shows the selected option.</summary>
    [Template]
    public Label? View
    {
        get;
        set
        {
            field = value;
            UpdateVisuals();
        }
    }

    [Template]
    public List<string> Options
    {
        get;
        set
        {
            field = value;
            UpdateVisuals();
        }
    } = [];

    /// <summary>The index of the selected option.</summary>
    [Template] public int Value { get => value; set => Set(value, notify: true); }

    public void SetSilently(int value) => Set(value, notify: false);
    public override void DropListeners() => Changed = null;

    void Set(int wanted, bool notify)
    {
        // Clamps to the current options, so fill Options before setting Value: with three options
        // 7 becomes 2, with none it becomes 0. The inner Max is needed because Clamp throws if the
        // maximum is below the minimum.
        wanted = Math.Clamp(wanted, 0, Math.Max(0, Options.Count - 1));
        if (wanted == value) return;
        value = wanted;
        UpdateVisuals();
        if (notify) Guard.Raise(Changed, value);
    }

    void UpdateVisuals()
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

    // The list opens on top of the canvas: below the control if it fits, otherwise above.
    void Open()
    {
        if (Options.Count == 0 || Object.Above<Canvas>() is not { } canvas) return;
        // Parented to the root, so that no clipping ancestor of the control cuts the list.
        var root = (RectNode)canvas.Transform;
        list = root.Plate();
        list.Get<Image>()!.Color = Look.Black;   // Opaque, because it covers other text.
        // Whole rows that fit in half the canvas height: for 2436 units, (1218 - 21.7) / 92.4
        // gives 12. Longer lists scroll.
        var rows = (int)Math.Max(1, (root.Size.Y / 2 - 2 * Grid.Gap) / Grid.Step);
        var content = Options.Count <= rows ? list : Scrolling(list, rows);
        for (var i = 0; i < Options.Count; i++) AddOption(content, i);
        // The list's box is measured below, so its size must be settled first.
        Layout.Now(list);

        var own = Node.WorldBox;
        var box = list.WorldBox;
        var gap = Grid.Gap * root.WorldScale.X;
        var under = own.Min.Y - gap - box.Size.Y;
        var low = new Vector2(own.Min.X - gap, under >= 0 ? under : own.Max.Y + gap);
        low.X = Math.Clamp(low.X, 0, Math.Max(0, Canvas.WindowPx.X - box.Size.X));
        list.Position += new Vector3(low - box.Min, 0);
        UiEvents.Pressed += CloseElsewhere;
        (resizing = canvas).Resized += CloseAtResize;
    }

    /// <summary>
    /// The position was computed for the old window size.
    /// </summary>
    void CloseAtResize(bool portrait) => Close();

    RectNode Scrolling(RectNode plate, int rows)
    {
        var view = plate.New("options");
        view.Size = new(Node.Size.X, Grid.Wide(rows));
        view.AddImage(Vector4.Zero, hitTarget: true);
        var content = view.Row(column: true);
        content.AnchorMin = content.AnchorMax = content.Pivot = Vector2.UnitY;
        view.Add<ScrollView>(s =>
        {
            s.Viewport = view;
            s.Content = content;
        });
        return content;
    }

    /// <summary>
    /// The index is a parameter, so each click handler captures its own; the caller's loop variable
    /// would be shared.
    /// </summary>
    void AddOption(RectNode content, int index)
    {
        var option = content.Button(Options[index]);
        option.Node.Size = new(Node.Size.X, Grid.Cell);
        option.Face!.Color = index == value ? Look.Lit : Look.Dark;
        option.Clicked += () =>
        {
            // Closes first, so that Changed listeners run with the list already gone.
            Close();
            Value = index;
        };
    }

    void CloseElsewhere(RectNode? hit)
    {
        // A press on the control itself is left to PointerClick; closing here would make that
        // click reopen the list.
        if (hit == null || !hit.IsWithin(Transform) && !(list.Alive() && hit.IsWithin(list))) Close();
    }

    void Close()
    {
        UiEvents.Pressed -= CloseElsewhere;
        if (resizing != null) resizing.Resized -= CloseAtResize;
        list?.Object.Destroy();
        list = null;
    }

    /// <summary>
    /// The list is not a child of this control, so it would otherwise stay on screen.
    /// </summary>
    protected override void TurnedOff() => Close();
}
