using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// A panel with a list of texts that supports single or multiple selection. One that hangs from its upper edge, or stands on its lower one,
/// scrolls if the window has no room for all texts.
/// </summary>
public sealed class DynamicLayout : Component, ISettle
{
    ScrollView scroll = null!;
    ItemPool items = null!;
    Action<VerticalItem>? action;
    bool isSingleSelect;
    bool isToLast;

    public VerticalItem? curItem { get; private set; }

    /// <param name="isSingleSelect">If false, every tap toggles its item.</param>
    /// <param name="isToLast">If true, the first text is at the top; otherwise at the bottom.</param>
    public static DynamicLayout Make(RectNode parent, bool isSingleSelect = true, bool isToLast = true)
    {
        var frame = parent.New("plate");
        var scroll = frame.AsListFrame(Look.Plate);
        return frame.Add<DynamicLayout>(d =>
        {
            d.scroll = scroll;
            d.items = new(scroll.Content!);
            d.isSingleSelect = isSingleSelect;
            d.isToLast = isToLast;
        });
    }

    /// <summary>Sets the texts and selects the first. An empty array hides the list.</summary>
    public DynamicLayout SetStrArr(string[]? strArr, Action<VerticalItem> action)
    {
        Object.Active = strArr is { Length: > 0 };
        if (!Object.Active) return this;
        this.action = action;
        items.Fill(strArr!, isToLast, OnItemClick);
        items.Select(static i => i.dataId == 0);
        Layout.Now(scroll.Content!);
        FitIntoWindow();
        return this;
    }

    void ISettle.Settle(in Tick frame) => FitIntoWindow();

    void FitIntoWindow()
    {
        var frame = scroll.Viewport!;
        var content = scroll.Content!;
        var edge = frame.Position.Y;
        var room = frame.Pivot.Y switch
        {
            0 => Screen.Size.Y - edge,
            1 => edge,
            _ => float.PositiveInfinity,
        };
        content.AnchorMin = content.AnchorMax = content.Pivot = frame.Pivot;
        frame.Size = content.Size with { Y = Math.Min(content.Size.Y, room / frame.WorldScale.Y) };
    }

    public void SetSelectItem(string str) => items.Select(i => i.des == str);

    public VerticalItem? GetSelectItem() => items.Items.FirstOrDefault(static i => i.gameObject.Active && i.isSelect);

    void OnItemClick(VerticalItem item)
    {
        curItem = item;
        if (isSingleSelect) items.Select(i => i == item);
        else item.isSelect = !item.isSelect;
        action?.Invoke(item);
    }
}
