using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A row of the channel box. Its cells report to the area with the row's key and their own index.</summary>
public abstract class ChannelBoxComponentBase : Component
{
    public const float Height = 76.12f;
    protected const float Width = 4 * Grid.Step - Grid.Gap - PanelParts.RowGap;

    readonly Dictionary<int, ChannelBoxButtonBase> cells = [];
    ChannelBoxAreaBase area = null!;

    /// <summary>The channel's label or the layer's id.</summary>
    protected string Key { get; private set; } = "";
    protected bool isMultiSelect { get; private set; }

    public void Init(ChannelBoxAreaBase owner, string key)
    {
        area = owner;
        Key = key;
        ((RectNode)Transform).Fix(Width, Height);
        AddCells();
    }

    public bool IsSelected(int index) => cells[index].isSelected;
    public virtual void OnSelected(int index) => cells[index].isSelected = true;
    public virtual void OnUnSelected(int index) => cells[index].isSelected = false;

    /// <summary>Changes the mode and deselects all cells.</summary>
    public void SwitchSelectMode(bool isMulti)
    {
        isMultiSelect = isMulti;
        foreach (var (index, cell) in cells)
        {
            cell.isMultiSelect = isMulti;
            OnUnSelected(index);
        }
    }

    protected abstract void AddCells();

    /// <summary>Empties the highlighted number, so that another can be typed.</summary>
    protected virtual void ClearNumber() { }

    /// <summary>Adds a cell between two x positions, less the gap to the next cell.</summary>
    protected T AddCell<T>(int index, float left, float right, float bottom = 0, float height = Height)
        where T : ChannelBoxButtonBase, new()
    {
        var width = right - left - (right < Width ? PanelParts.RowGap : 0);
        var cell = ((RectNode)Transform).New($"cell{index}").Place(left, bottom, width, height).Add<T>();
        cell.Clicked += () => area.OnBtnClick(Key, index);
        cell.DeletePressed += ClearNumber;
        if (cell is ChannelBoxInput input) input.ValueChanged += value => area.OnValueChange(value, Key, index);
        cells.Add(index, cell);
        return cell;
    }
}
