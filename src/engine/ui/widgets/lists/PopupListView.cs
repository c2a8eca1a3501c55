using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// A popup list that opens next to a button. There is one of each kind, and it belongs to whoever opened it last. It stays open after a
/// choice, and closes at a press anywhere else.
/// </summary>
/// <param name="itemCells">The width of an item, in grid cells.</param>
public abstract class PopupListView<TSelf>(int itemCells) : BaseView, IUpdate where TSelf : PopupListView<TSelf>
{
    static TSelf? view;

    RectNode pointer = null!;
    RectNode btnParent = null!;
    ScrollView scroll = null!;
    ItemPool items = null!;
    Action<int>? action;
    bool isPivotUp;
    int knownPressCount;

    /// <summary>
    /// Opens the list below a window position if isPivotUp is true, otherwise above it. Chain <see cref="SetStrArr"/> and <see
    /// cref="SetAction"/> to fill it.
    /// </summary>
    public static TSelf SetShow(Vector3 pos, bool isPivotUp)
    {
        if (!view.Alive()) view = CreateView<TSelf>()!;
        view.OnShow();
        return view.SetPos(pos, isPivotUp);
    }

    public static void SetHide()
    {
        if (view.Alive()) view.OnHide();
    }

    protected static void AddFrame(RectNode root, bool isColumn)
    {
        root.Fill();
        root.New("pointer").New("parent").AsListFrame(Look.Black, isColumn);   // Opaque, because it covers other text.
    }

    protected override void Init()
    {
        pointer = FindChild<RectNode>("pointer");
        btnParent = FindChild<RectNode>("pointer/parent");
        scroll = btnParent.Get<ScrollView>()!;
        items = new(scroll.Content!, itemCells);
    }

    public override void OnShow()
    {
        base.OnShow();
        rect.ToLast();
        knownPressCount = Input.PressCount;
    }

    // Not a backdrop that catches the press: it is still meant for whatever is under the pointer.
    void IUpdate.Update(in Tick frame)
    {
        if (Input.PressCount == knownPressCount) return;
        knownPressCount = Input.PressCount;
        var point = btnParent.ToLocal(new(Input.PressPosition, 0));
        if (!btnParent.Box.Contains(new(point.X, point.Y))) OnHide();
    }

    public TSelf SetPos(Vector3 pos, bool isPivotUp)
    {
        this.isPivotUp = isPivotUp;
        btnParent.Pivot = new(0.5f, isPivotUp ? 1 : 0);
        pointer.Position = pos;
        FitIntoWindow();
        return (TSelf)this;
    }

    /// <summary>Moves the list away from the window's sides. One that is too long scrolls, starting at the end near the button.</summary>
    void FitIntoWindow()
    {
        var content = scroll.Content!;
        Layout.Now(content);
        var window = rect.Box;
        var anchor = pointer.LocalPosition;
        var offset = new Vector2(15, isPivotUp ? -35 : 5);
        var room = isPivotUp ? anchor.Y + offset.Y - window.Min.Y : window.Max.Y - anchor.Y - offset.Y;
        btnParent.Size = content.Size with { Y = Math.Min(content.Size.Y, Math.Max(room, Grid.Step + Grid.Gap)) };
        var halfWidth = content.Size.X / 2;
        var centre = Math.Max(window.Min.X + halfWidth, Math.Min(anchor.X + offset.X, window.Max.X - halfWidth));
        btnParent.Anchored = offset with { X = centre - anchor.X };
        content.AnchorMin = content.AnchorMax = content.Pivot = btnParent.Pivot;
        content.Anchored = Vector2.Zero;
    }

    /// <summary>Sets the texts, with the first one nearest to the button. An empty array hides the list.</summary>
    public TSelf SetStrArr(string[]? strArr)
    {
        Object.Active = strArr is { Length: > 0 };
        if (!Object.Active) return (TSelf)this;
        items.Fill(strArr!, isPivotUp, OnItemClick);
        FitIntoWindow();
        return (TSelf)this;
    }

    public TSelf SetAction(Action<int> action)
    {
        this.action = action;
        return (TSelf)this;
    }

    void OnItemClick(VerticalItem item)
    {
        items.Select(i => i == item);
        action?.Invoke(item.dataId);
    }
}
