using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A popup list that opens next to a button. There is one of each kind, and it belongs to whoever opened it last.</summary>
/// <param name="itemCells">The width of an item, in grid cells.</param>
public abstract class PopupListView<TSelf>(int itemCells) : BaseView where TSelf : PopupListView<TSelf>
{
    static TSelf? view;

    RectNode pointer = null!;
    RectNode btnParent = null!;
    ItemPool items = null!;
    Action<int>? action;
    bool isPivotUp;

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
        root.New("pointer").New("parent").AsPlate(isColumn).Get<Image>()!.Color = Look.Black;   // Opaque, because it covers other text.
    }

    protected override void Init()
    {
        pointer = FindChild<RectNode>("pointer");
        btnParent = FindChild<RectNode>("pointer/parent");
        items = new(btnParent, itemCells);
    }

    public override void OnShow()
    {
        base.OnShow();
        rect.ToLast();
    }

    public TSelf SetPos(Vector3 pos, bool isPivotUp)
    {
        this.isPivotUp = isPivotUp;
        btnParent.Pivot = new(0.5f, isPivotUp ? 1 : 0);
        btnParent.Anchored = new(15, isPivotUp ? -35 : 5);
        pointer.Position = pos;
        return (TSelf)this;
    }

    /// <summary>Sets the texts, with the first one nearest to the button. An empty array hides the list.</summary>
    public TSelf SetStrArr(string[]? strArr)
    {
        Object.Active = strArr is { Length: > 0 };
        if (Object.Active) items.Fill(strArr!, isPivotUp, OnItemClick);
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
