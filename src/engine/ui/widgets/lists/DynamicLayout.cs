using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A list of texts on a panel, of which one or several are chosen.</summary>
public sealed class DynamicLayout : Component
{
    ItemPool items = null!;
    Action<VerticalItem>? action;
    bool isSingleSelect, isToLast;

    public VerticalItem? curItem { get; private set; }

    /// <param name="isSingleSelect">Otherwise every tap turns its item on or off.</param>
    /// <param name="isToLast">The first text stands on top.</param>
    public static DynamicLayout Make(RectNode parent, bool isSingleSelect = true, bool isToLast = true)
    {
        var plate = parent.Plate();
        return plate.Add<DynamicLayout>(d => (d.items, d.isSingleSelect, d.isToLast) = (new(plate), isSingleSelect, isToLast));
    }

    /// <summary>The first one begins chosen. None at all hide the list.</summary>
    public DynamicLayout SetStrArr(string[]? strArr, Action<VerticalItem> action)
    {
        Object.Active = strArr is { Length: > 0 };
        if (!Object.Active) return this;
        this.action = action;
        items.Fill(strArr!, isToLast, Tapped);
        items.Select(static i => i.dataId == 0);
        return this;
    }

    public void SetSelectItem(string str) => items.Select(i => i.des == str);

    public VerticalItem? GetSelectItem() => items.Items.FirstOrDefault(static i => i.gameObject.Active && i.isSelect);

    void Tapped(VerticalItem item)
    {
        curItem = item;
        if (isSingleSelect) items.Select(i => i == item);
        else item.isSelect = !item.isSelect;
        action?.Invoke(item);
    }
}
