/*
 * Shows the value and limits of each channel and sends changes to them as channel edits. In single
 * mode OnBtnClick switches a limit on or off and OnValueChange edits one number; in multi-select
 * mode OnBtnClick gathers number cells, and OnValueChange gives them all the typed number.
 */
using Tovix3;
using static RuruzAdi.ChannelBoxButtonLimitButtons;
using static Tovix3.EditChannelBoxNode.Types;

namespace RuruzAdi;

/// <summary>The limits of the selected object's channels. It borrows the buttons of the main area.</summary>
public sealed class ChannelBoxLimitArea : ChannelBoxAreaBase
{
    /// <summary>
    /// Also defines which cells can be multi-selected. Edits to one row go out in this order.
    /// </summary>
    static readonly OrderedDictionary<int, OperType> numberCells = new()
    {
        [ValueCell] = OperType.SetCurValue,
        [MaxValueCell] = OperType.SetLimitMaxValue,
        [MinValueCell] = OperType.SetLimitMinValue,
    };

    public override void UpdateData()
    {
        foreach (var data in ChannelBoxNodeData.DecodeData(ChannelBoxCom.Get.GetData()))
            if (data.nodeName != ChannelBoxNodeData.VisibilityLabel) RowFor<ChannelBoxButtonLimitButtons>(data.nodeName).UpdateData(data);
    }

    public override void OnBtnClick(string name, int index)
    {
        var row = buttonDic[name];
        var isOn = !row.IsSelected(index);
        if (isMultiSelect && numberCells.ContainsKey(index))
        {
            if (isOn) row.OnSelected(index);
            else row.OnUnSelected(index);
            // The list holds a label once, for as long as any number cell of its row is
            // highlighted.
            if (!numberCells.Keys.Any(row.IsSelected)) multiSelectedNameList.Remove(name);
            else if (!multiSelectedNameList.Contains(name)) multiSelectedNameList.Add(name);
        }
        else if (!isMultiSelect && index is (MaxCell or MinCell))
            EditChannel(index == MaxCell ? OperType.SetIsLimitMax : OperType.SetIsLimitMin, name, isOn: isOn);
    }

    /// <summary>
    /// In multi-select mode the highlights decide, not name and index: typing 5 with a row's value
    /// and maximum highlighted sends both as 5.
    /// </summary>
    public override void OnValueChange(float value, string name, int index)
    {
        if (!isMultiSelect) EditChannel(numberCells[index], name, value);
        foreach (var label in multiSelectedNameList)
            foreach (var (cell, operation) in numberCells)
                if (buttonDic[label].IsSelected(cell)) EditChannel(operation, label, value);
    }
}
