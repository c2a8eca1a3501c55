using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A panel with a list of texts that supports single or multiple selection.</summary>
public sealed class DynamicLayout : Component
{
    ItemPool items = null!;
    Action<VerticalItem>? action;
    bool isSingleSelect;
    bool isToLast;

    public VerticalItem? curItem { get; private set; }

    /// <param name="isSingleSelect">If false, every tap toggles its item.</param>
    /// <param name="isToLast">If true, the first text is at the top; otherwise at the bottom.</param>
    public static DynamicLayout Make(RectNode parent, bool isSingleSelect = true, bool isToLast = true)
    {
        var plate = parent.Plate();
        return plate.Add<DynamicLayout>(d =>
        {
            d.items = new(plate);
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
        return this;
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
