using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The shared popup list that opens next to a button. It belongs to whoever opened it last.</summary>
public sealed class VerticalLayoutView : BaseView
{
    static VerticalLayoutView? view;

    static VerticalLayoutView() => Templates.Add("ui/verticallayoutview/verticallayoutview", static root =>
    {
        root.Fill();
        root.New("pointer").New("parent").AsPlate().Get<Image>()!.Color = Look.Black;   // Opaque, because it covers other text.
        root.Add<VerticalLayoutView>();
    });

    RectNode pointer = null!;
    RectNode btnParent = null!;
    ItemPool items = null!;
    Action<int>? action;
    bool isPivotUp;

    /// <summary>
    /// Opens the list below a window position if isPivotUp is true, otherwise above it. Chain <see cref="SetStrArr"/> and <see
    /// cref="SetAction"/> to fill it.
    /// </summary>
    public static VerticalLayoutView SetShow(Vector3 pos, bool isPivotUp)
    {
        if (!view.Alive()) view = CreateView<VerticalLayoutView>()!;
        view.OnShow();
        return view.SetPos(pos, isPivotUp);
    }

    public static void SetHide()
    {
        if (view.Alive()) view.OnHide();
    }

    protected override void Init()
    {
        pointer = FindChild<RectNode>("pointer");
        btnParent = FindChild<RectNode>("pointer/parent");
        items = new(btnParent);
    }

    public override void OnShow()
    {
        base.OnShow();
        rect.ToLast();
    }

    public VerticalLayoutView SetPos(Vector3 pos, bool isPivotUp)
    {
        this.isPivotUp = isPivotUp;
        btnParent.Pivot = new(0.5f, isPivotUp ? 1 : 0);
        btnParent.Anchored = new(15, isPivotUp ? -35 : 5);
        pointer.Position = pos;
        return this;
    }

    /// <summary>Sets the texts, with the first one nearest to the button. An empty array hides the list.</summary>
    public VerticalLayoutView SetStrArr(string[]? strArr)
    {
        Object.Active = strArr is { Length: > 0 };
        if (Object.Active) items.Fill(strArr!, isPivotUp, Tapped);
        return this;
    }

    public VerticalLayoutView SetAction(Action<int> action)
    {
        this.action = action;
        return this;
    }

    void Tapped(VerticalItem item)
    {
        items.Select(i => i == item);
        action?.Invoke(item.dataId);
    }
}
