using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>One page of the channel box: a list of rows, of which one or several can be selected.</summary>
public abstract class ChannelBoxAreaBase : Component
{
    const float RowPitch = ChannelBoxComponentBase.Height + PanelParts.RowGap;

    /// <summary>The rows by channel label or layer id, in display order.</summary>
    protected readonly OrderedDictionary<string, ChannelBoxComponentBase> buttonDic = [];
    /// <summary>The rows selected in multi-select mode, in selection order.</summary>
    protected readonly List<string> multiSelectedNameList = [];
    /// <summary>The row selected last, if any.</summary>
    protected string? curSelectedName;
    protected ButtonStrip leftGroup = null!;
    protected ButtonStrip topGroup = null!;

    ScrollView scrollRect = null!;
    Label caption = null!;

    public bool isMultiSelect { get; private set; }
    public bool IsShowing => Object.Active;

    protected RectNode Node => (RectNode)Transform;

    /// <summary>The text in the top row.</summary>
    protected string Caption { set => caption.Text = value; }

    /// <summary>The rows that the buttons of the left column act on.</summary>
    protected IReadOnlyList<string> SelectedNames =>
        isMultiSelect ? multiSelectedNameList : curSelectedName is { } name ? [name] : [];

    /// <summary>Adds a hidden area that fills the parent.</summary>
    public static T Create<T>(RectNode parent) where T : ChannelBoxAreaBase, new() =>
        RectNode.Make(typeof(T).Name, parent, active: false).Fill().Add<T>();

    protected override void Created()
    {
        scrollRect = Node.AddList();
        leftGroup = ButtonStrip.Left(Node);
        topGroup = ButtonStrip.Top(Node);
        caption = Node.New("caption").Place(Grid.Gap + 2 * Grid.Step, Node.Size.Y - Grid.Step, Grid.Wide(3), Grid.Cell).AddLabel();
        this.Listen(UIEvent.CHANNEL_BOX_SCROLL_VIEW, OnSwitchScrollView);
    }

    // Keeps the wheel from moving a cell away while its value is dragged.
    void OnSwitchScrollView(bool isOn) => scrollRect.Enabled = isOn;

    public void Show()
    {
        Object.Active = true;
        RefreshRight();
    }

    public virtual void Hide() => Object.Active = false;

    /// <summary>Called when another object has been selected.</summary>
    public virtual void UpdateSelect() => RefreshRight();

    /// <summary>Brings the rows and buttons up to date, without interrupting a drag or an edit.</summary>
    public abstract void UpdateData();

    /// <summary>Handles a click on a cell of a row.</summary>
    public abstract void OnBtnClick(string name, int index);

    /// <summary>Handles a number that was typed into a cell or dragged.</summary>
    public virtual void OnValueChange(float value, string name, int index) { }

    /// <summary>Changes the mode and deselects all rows.</summary>
    public virtual void SwitchSelectMode(bool isMulti)
    {
        curSelectedName = null;
        isMultiSelect = isMulti;
        multiSelectedNameList.Clear();
        foreach (var row in buttonDic.Values) row.SwitchSelectMode(isMulti);
    }

    /// <summary>Rebuilds the rows, which ends multi-select mode.</summary>
    protected virtual void RefreshRight()
    {
        foreach (var row in buttonDic.Values) row.Object.Destroy();
        buttonDic.Clear();
        SwitchSelectMode(false);
        UpdateData();
    }

    /// <summary>Returns the row with that key, and appends it first if there is none.</summary>
    protected T RowFor<T>(string name) where T : ChannelBoxComponentBase, new()
    {
        if (buttonDic.TryGetValue(name, out var existing)) return (T)existing;
        var row = scrollRect.Content!.New(name).Add<T>();
        row.Init(this, name);
        row.SwitchSelectMode(isMultiSelect);
        buttonDic.Add(name, row);
        Resize();
        return row;
    }

    protected void RemoveRow(string name)
    {
        buttonDic[name].Object.Destroy();
        buttonDic.Remove(name);
        multiSelectedNameList.Remove(name);
        if (curSelectedName == name) curSelectedName = null;
        Resize();
    }

    /// <summary>Selects a row, or deselects it if it is selected. Outside multi-select mode, the previous row is deselected.</summary>
    protected void ToggleRow(string name, int index)
    {
        var wasSelected = SelectedNames.Contains(name);
        if (!isMultiSelect && curSelectedName != null) buttonDic[curSelectedName].OnUnSelected(index);
        if (wasSelected)
        {
            buttonDic[name].OnUnSelected(index);
            multiSelectedNameList.Remove(name);
            curSelectedName = multiSelectedNameList.LastOrDefault();
            return;
        }
        buttonDic[name].OnSelected(index);
        if (isMultiSelect) multiSelectedNameList.Add(name);
        curSelectedName = name;
    }

    protected static void EditChannel(EditChannelBoxNode.Types.OperType operation, string label, float value = 0, bool isOn = false) =>
        Menu.Send(Method.EditChannelBoxNode, new EditChannelBoxNode
        {
            OperType = operation,
            CAxis = ChannelBoxNodeData.DecodeNodeAxis(label),
            OptValue = value,
            OptBool = isOn,
        });

    void Resize()
    {
        foreach (var (i, row) in buttonDic.Values.Index())
        {
            var node = (RectNode)row.Transform;
            node.AnchorMin = node.AnchorMax = Vector2.UnitY;
            node.Anchored = new(PanelParts.RowGap, -RowPitch * (i + 1));
        }
        scrollRect.Content!.Size = scrollRect.Content.Size with { Y = RowPitch * buttonDic.Count };
    }
}
