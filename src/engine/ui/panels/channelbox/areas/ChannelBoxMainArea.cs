/*
 * Shows a row for each channel of the object and sends edits of channels and of the selected
 * nodes. It owns a ChannelBoxLimitArea that takes its place while limits are shown; Front names
 * whichever of the two is visible. The top and left buttons stay with this area in both cases, so
 * its UpdateData refreshes them after filling the visible rows. Row clicks arrive in OnBtnClick,
 * numbers in OnValueChange and the surrounding buttons in OnOutsideBtnClick.
 */
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.ChannelBoxButtonCombine;
using static RuruzAdi.Menu;
using ChannelEdit = Tovix3.EditChannelBoxNode.Types.OperType;
using NodeEdit = Tovix3.EditCurSelectNodes.Types.OperType;

namespace RuruzAdi;

/// <summary>The channels of the last selected object. On request it shows their limits instead.</summary>
public sealed class ChannelBoxMainArea : ChannelBoxAreaBase
{
    /// <summary>
    /// Equals the zero-based place of "重置变换", the button that opens this row, among the left
    /// buttons.
    /// </summary>
    const int ResetButtonIndex = 2;

    static readonly ClickKey<string> outsideKey = new("ON_CHANNEL_BOX_MAIN_AREA_OUTSIDE_BUTTON_CLICK");

    ChannelBoxLimitArea limitArea = null!;
    SceneObject resetButtons = null!;
    /// <summary>The kind of cell that a multi-selection consists of: labels or values.</summary>
    int curIndex = LabelCell;

    /// <summary>The area whose rows are visible.</summary>
    ChannelBoxAreaBase Front => limitArea.IsShowing ? limitArea : this;

    protected override void Created()
    {
        base.Created();
        limitArea = Create<ChannelBoxLimitArea>(Node);
        resetButtons = Node.AddSideRow(
            ResetButtonIndex, Row(outsideKey, Push("重置平移"), Push("重置旋转"), Push("重置缩放"), Push("重置全部")));
        Own(outsideKey.AddListener(OnOutsideBtnClick));
    }

    /// <summary>
    /// The limit area is closed too, so that Front is this area again when the panel is next shown.
    /// </summary>
    public override void Hide()
    {
        limitArea.Hide();
        base.Hide();
    }

    protected override void RefreshRight()
    {
        if (limitArea.IsShowing) limitArea.UpdateSelect();
        base.RefreshRight();
    }

    public override void UpdateData()
    {
        var node = ChannelBoxCom.Get.GetData();
        if (limitArea.IsShowing) limitArea.UpdateData();
        else
            foreach (var data in ChannelBoxNodeData.DecodeData(node)) RowFor<ChannelBoxButtonCombine>(data.nodeName).UpdateData(data);
        RefreshTop(NodeLabel(node.TName));
        RefreshLeft();
    }

    /// <summary>
    /// Also used to drop the selection when a multi-selection changes from labels to values.
    /// Resetting curIndex makes the buttons for labels usable again.
    /// </summary>
    public override void SwitchSelectMode(bool isMulti)
    {
        base.SwitchSelectMode(isMulti);
        curIndex = LabelCell;
        resetButtons.Active = false;
    }

    void RefreshTop(string name)
    {
        topGroup.Show(
            Push("通道盒").Posts(ChannelBoxView.changeAreaKey).Disabled(limitArea.IsShowing),
            Toggle("多选", Front.isMultiSelect).Posts(outsideKey));
        // Up to 20 characters are shown whole. A name of 25 becomes three dots and its last 16
        // characters, 19 in all.
        Caption = name.Length > 20 ? "..." + name[^16..] : name;
    }

    void RefreshLeft()
    {
        // In single mode curIndex stays LabelCell, even after a click on a value, so this blocks
        // just a multi-selection of values.
        var canAct = curIndex == LabelCell && buttonDic.Count > 0;   // There are no rows while the limits are shown.
        var canActOnSelected = canAct && curSelectedName != null;
        var canActOnAll = canAct && !isMultiSelect;
        // Needs a row for the selected name, and reads the marker that the last UpdateData gave
        // it. Rows must therefore be filled before this runs.
        var isBanned = curSelectedName != null && RowOf(curSelectedName).GetTips() == ChannelBoxTips.Tips.ChannelBanned;
        leftGroup.Show(Row(outsideKey,
            Push("关闭").Posts(ChannelBoxView.changeAreaKey),
            Toggle("限制变换", limitArea.IsShowing),
            Branch("重置变换", resetButtons.Active).Disabled(!canActOnAll),
            Push("全部禁用").Disabled(!canActOnAll),
            Toggle("启用/禁用", isBanned).Posts(outsideKey, "禁用").Disabled(!canActOnSelected),
            Push("全部删除").Disabled(!canActOnAll),
            Push("删除").Disabled(!canActOnSelected),
            Push("全部Key").Disabled(),
            Push("Key").Disabled()));
    }

    ChannelBoxButtonCombine RowOf(string label) => (ChannelBoxButtonCombine)buttonDic[label];

    /// <summary>
    /// The index is LabelCell or ValueCell, because ChannelBoxButton starts typing on a click
    /// instead of reporting it.
    /// </summary>
    public override void OnBtnClick(string name, int index)
    {
        if (isMultiSelect)
        {
            if (index != curIndex) SwitchSelectMode(true);
            // Must follow SwitchSelectMode, which sets curIndex back to LabelCell.
            curIndex = index;
        }
        ToggleRow(name, index);
        // At most one row shows the shared input: the current one, while values are
        // multi-selected.
        foreach (var label in buttonDic.Keys) RowOf(label).ShowOrHideButton(curIndex == ValueCell && label == curSelectedName);
        RefreshLeft();
    }

    void OnOutsideBtnClick(bool isOn, string label)
    {
        switch (label)
        {
            case "多选": Front.SwitchSelectMode(isOn); break;
            case "限制变换": ShowLimits(isOn); break;
            case "重置变换": resetButtons.Active = isOn; break;
            case "禁用": EditSelectedChannels(ChannelEdit.SetForbidden, isOn); break;
            case "删除": EditSelectedChannels(ChannelEdit.DeleteChannel); break;
            case "全部禁用": EditAllChannels(ChannelEdit.SetAllForbidden, isOn); break;
            case "全部删除": EditAllChannels(ChannelEdit.DeleteAllChannel); break;
            case "重置平移": SelectionEdits.Send(NodeEdit.ResetMove); break;
            case "重置旋转": SelectionEdits.Send(NodeEdit.ResetRotate); break;
            case "重置缩放": SelectionEdits.Send(NodeEdit.ResetScale); break;
            case "重置全部": SelectionEdits.Send(NodeEdit.ResetAll); break;
        }
        UpdateData();
    }

    void ShowLimits(bool isOn)
    {
        if (isOn) limitArea.Show();
        else limitArea.Hide();
        // The base version is called because the override would also call UpdateSelect on the
        // limit area. OnOutsideBtnClick then runs UpdateData, which fills the visible area.
        base.RefreshRight();
    }

    void EditSelectedChannels(ChannelEdit operation, bool isOn = false)
    {
        foreach (var label in SelectedNames) EditChannel(operation, label, isOn: isOn);
    }

    static void EditAllChannels(ChannelEdit operation, bool isOn = false) =>
        Send(Method.EditChannelBoxNode, new EditChannelBoxNode { OperType = operation, OptBool = isOn });

    public override void OnValueChange(float value, string name, int index)
    {
        // The shared input has no limits of its own. Each value cell clamps the number to its
        // channel and skips banned ones, then reports back here with ValueCell. If 50 is typed, a
        // channel with an enabled maximum of 30 is sent 30.
        if (index == MultiValueCell)
            foreach (var label in multiSelectedNameList) RowOf(label).SetValue(value);
        else if (name == ChannelBoxNodeData.VisibilityLabel)
        {
            // For a number between 0 and 1 the visibility cell reports its current value, so 0.5
            // typed on a shown object sends SetActive with true again.
            if (value is 0 or 1) SelectionEdits.Send(NodeEdit.SetActive, value == 1);
        }
        else EditChannel(ChannelEdit.SetCurValue, name, value);
    }
}
