using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The list that opens next to a button. There is one; whoever opens it next takes it over.</summary>
public sealed class VerticalLayoutView : BaseView
{
    static VerticalLayoutView? view;

    static VerticalLayoutView() => Templates.Add("ui/verticallayoutview/verticallayoutview", static root =>
    {
        root.Fill();
        root.New("pointer").New("parent").AsPlate().Get<Image>()!.Color = Look.Black;   // it lies on other texts
        root.Add<VerticalLayoutView>();
    });

    RectNode pointer = null!, btnParent = null!;
    ItemPool items = null!;
    Action<int>? action;
    bool isPivotUp;

    /// <summary>Hanging below a point of the window, or standing above it. Texts and action follow: <c>SetShow(…).SetStrArr(…).SetAction(…)</c>.</summary>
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

    /// <summary>The first one stands next to the button. None at all hide the list.</summary>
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
