/*
 * Handles the transform buttons of row 2 and the number row that they open in row 3. Resets and
 * uniform scale are sent at once for the whole selection. “平移”, “旋转” and “缩放” store their mode in
 * curOptType and open the lock row, which shows the channels of that mode. Edits from that row
 * carry just an axis number, and EditChannelBox joins it with curOptType to name the channel.
 */
using System.Globalization;
using Tovix3;
using static Tovix3.EditCurSelectNodes.Types;
using ChannelEdit = Tovix3.EditChannelBoxNode.Types.OperType;

namespace RuruzAdi;

/// <summary>Resets the transform of the selection, and shows its translation, rotation or scale as numbers that can be locked.</summary>
public sealed class BMPositionLockInfo : PlacementMenu
{
    const string KeyPrefix = "MAIN_UI_BOTTOM_EVENT_BMPositionLockInfo_";
    const string AxisNames = "XYZ";
    const int LockRowIndex = 3;

    public static readonly ClickKey<string> evtKey = new(KeyPrefix + "BtnClick");
    static readonly ClickKey<string> subEvtKey = new(KeyPrefix + "subEvtKey");
    static readonly NumberKey<string> inputKey = new(KeyPrefix + "Input");

    /// <summary>The mode that the lock row shows.</summary>
    SublineOptMode curOptType;

    public BMPositionLockInfo()
    {
        On(evtKey, static (_, label) =>
        {
            ReportClick(label);
            // Runs for each button of the row besides its own handler, so the hint about an empty
            // selection is needed just once.
            if (ActiveNode == null) ShowFeedback(NothingSelected);
        });
        On(evtKey, "平移", isOn => OpenLockRow(isOn, SublineOptMode.Move));
        On(evtKey, "旋转", isOn => OpenLockRow(isOn, SublineOptMode.Rotate));
        On(evtKey, "缩放", isOn => OpenLockRow(isOn, SublineOptMode.Scale));
        On(evtKey, "重置平移", static _ => EditSelection(OperType.ResetMove));
        On(evtKey, "重置旋转", static _ => EditSelection(OperType.ResetRotate));
        On(evtKey, "重置缩放", static _ => EditSelection(OperType.ResetScale));
        On(evtKey, "等比缩放", static isOn => EditSelection(OperType.SetIsUniformScale, isOn));
        On(subEvtKey, static (_, parameter) => ReportClick(parameter));
        // Index pairs each letter with its position: X with 0, Y with 1 and Z with 2. “开关Y” and
        // “inputY” therefore edit axis 1 of whichever mode is shown when they arrive.
        foreach (var (axis, name) in AxisNames.Index())
        {
            On(subEvtKey, $"开关{name}", isOn => EditChannelBox(axis, new() { OperType = ChannelEdit.SetAxisLock, OptBool = isOn }));
            On(inputKey, $"input{name}", value => SetValue(axis, value));
        }
    }

    internal static ButtonParams[] TransformRow() => Row(evtKey,
        Branch("平移"),
        Branch("旋转"),
        Branch("缩放"),
        Push("重置平移"),
        Push("重置旋转"),
        Push("重置缩放"),
        Toggle("等比缩放", ActiveNode is { tranInfo.IsUniformScale: true }));

    static BaseButtonCombine AxisCell(ChannelBoxNode channel, bool isObjectLocked)
    {
        // Taken from the same string as the labels in the constructor, so the texts posted by this
        // cell find their handlers.
        var name = AxisNames[channel.CAxis.Axis()];
        // A lock on the whole object shows all its axes as locked, even those without a lock of
        // their own.
        var isLocked = isObjectLocked || ChannelBoxCom.IsAxisLocked(channel);
        // Rounding first and adding zero keeps a tiny negative value from being shown as "-0.00".
        var text = (MathF.Round(channel.CurValue, 2) + 0f).ToString("0.00", CultureInfo.InvariantCulture);
        // The control keeps the exact number and only its text is rounded: 1.23456 is shown as
        // “1.23”.
        var value = Number(channel.CurValue, inputKey, $"input{name}") with { name = text, beginState = ButtonState.Input };
        return Triple($"{name}轴",
            Toggle("锁定", isLocked).Posts(subEvtKey, $"开关{name}"),
            value.Disabled(ChannelBoxCom.IgnoresNumbers(channel)),
            Toggle("key").Disabled().Posts(subEvtKey));
    }

    void SetValue(int axis, float value)
    {
        EditChannelBox(axis, new() { OperType = ChannelEdit.SetCurValue, OptValue = value });
    }

    void OpenLockRow(bool isOn, SublineOptMode mode)
    {
        // Set before the row is opened, because LockRow filters by it. A button that switches off
        // leaves it alone, so an “off” from “平移” cannot replace the mode that “旋转” has just set.
        if (isOn) curOptType = mode;
        Bottom.Open(LockRowIndex, isOn, LockRow);
    }

    BaseButtonCombine[]? LockRow()
    {
        if (ChannelBoxCom.Get.GetData().TranInfo is not { } info) return null;
        // Ordered by channel, so that the cells do not depend on the order of the record's list.
        var channels = info.Axis.Where(channel => channel.CAxis.Mode() == curOptType).OrderBy(static channel => channel.CAxis);
        return [.. channels.Select(channel => AxisCell(channel, info.IsLock))];
    }

    void EditChannelBox(int axis, EditChannelBoxNode request)
    {
        // Callers leave CAxis out, since it is filled in here. In Rotate mode, axis 1 becomes the
        // rotation channel of Y.
        request.CAxis = curOptType.Channel(axis);
        Send(Method.EditChannelBoxNode, request);
    }
}
