/*
 * Handles the buttons of the position menu, which open their rows in row 2 and further choices in
 * row 3. Visibility and shadow casting are edits of the selection, while the pivot mode and
 * snapping are settings of the gizmo, sent as EditSublineInfo. Pivot adjustment is a mode that has
 * to end with its row, so the menu remembers that it is on and listens for the ways in which row 2
 * can go away.
 */
using Tovix3;
using static Tovix3.EditCurSelectNodes.Types;
using GizmoEdit = Tovix3.EditSublineInfo.Types.OperType;
using MagnetismType = Tovix3.EditSublineInfo.Types.MagnetismType;

namespace RuruzAdi;

/// <summary>The position menu: opens the transform row, and sets visibility, shadow casting, the pivot and snapping.</summary>
public sealed class BottomMenuPositionInfo : PlacementMenu
{
    const string KeyPrefix = "MAIN_UI_ON_BOTTOMMENU_POSITION_";

    public static readonly ClickKey<string> evtKey = new(KeyPrefix + "EVENT");
    public static readonly NumberKey<string> valueKey = new(KeyPrefix + "VALUE");
    static readonly ClickKey<string> magneticsmKey = new(KeyPrefix + "magneticsmKey");

    /// <summary>
    /// The order here is the order of the buttons, and each label serves both its button and its
    /// handler.
    /// </summary>
    static readonly (string Label, MagnetismType Type)[] magnetTypes =
    [
        ("无磁力", MagnetismType.None),
        ("网格", MagnetismType.Grid),
        ("顶点", MagnetismType.Vertex),
        ("路径", MagnetismType.Line),
        ("定位器", MagnetismType.Locator),
        ("控制器", MagnetismType.Ctrl),
    ];

    /// <summary>
    /// True from switching the pivot mode on in this menu until it ends. It lets EndPivotAdjustment
    /// be called repeatedly while the “off” message is sent once.
    /// </summary>
    bool isAdjustingPivot;

    public BottomMenuPositionInfo()
    {
        On(evtKey, static (_, path) => ReportClick(path, "位置"));
        // Without an active object the click counts as “off”, so no transform row opens.
        On(evtKey, "位置", static isOn => Bottom.Open(2, isOn && ActiveNode != null, BMPositionLockInfo.TransformRow));

        On(evtKey, "显示", static isOn => Bottom.Open(2, isOn, DisplayRow));
        // RowBelow puts its prefix before the caption: “显示_” and “阴影投射” arrive as “显示_阴影投射”. A
        // changed caption or prefix needs the same change in these labels.
        On(evtKey, "显示_开关", static isOn => EditDisplay(OperType.SetActive, isOn));
        On(valueKey, "显示_input", OnValueChange);
        On(evtKey, "显示_阴影投射", static isOn => EditDisplay(OperType.SetCastShadow, isOn));
        On(evtKey, "显示_显示效果", static isOn => Bottom.Open(3, isOn, DisplayEffectRow));

        On(evtKey, "轴心", static isOn => Bottom.Open(2, isOn, PivotRow));
        On(evtKey, "轴心_调整轴心", SetIsAdjAxis);
        On(evtKey, "轴心_重置轴心", static _ => EditSelection(OperType.ResetAxis));
        // Row 2 can be closed by itself or removed together with others, so both cases are
        // watched. If both report the same closing, the second call does nothing.
        Bottom.OnClosed(2, EndPivotAdjustment);
        On(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, OnRowsRemoved);
        On(UIEvent.MAIN_UI_REMOVE_ROW_TOP, OnRowsRemoved);

        On(evtKey, "磁力", static isOn => Bottom.Open(2, isOn, MagnetRow));
        On(evtKey, "磁力_磁力平移", OnMagnetSwitch);
        On(evtKey, "磁力_磁力类型", static isOn => Bottom.Open(3, isOn, MagnetTypeRow));
        foreach (var (label, type) in magnetTypes) On(magneticsmKey, label, isOn => SetMagnetismType(type, isOn));
        On(magneticsmKey, "面", static isOn => SetMagnetismType(MagnetismType.Surface, isOn));   // the row has no such button yet
    }

    static TranInfo? ActiveInfo => ChannelBoxCom.Get.GetData().TranInfo;

    static MagnetismType Magnetism => ModelSublineCom.Get.magnetismType;

    static BaseButtonCombine[] DisplayRow()
    {
        var info = ActiveInfo;
        // Without a record for the active object this is false, so the toggle and the number both
        // show “off”.
        var isShown = info is { Active: true };
        return
        [
            Triple("显示",
                Toggle("关闭/开启", isShown).Posts(evtKey, "显示_开关"),
                ZeroOrOne(isShown, valueKey, "显示_input"),
                Toggle("key").Disabled().Posts(evtKey, "显示_key")),
            Many(RowBelow("显示_", evtKey, Toggle("阴影投射", info is { IsCastShadow: true }), Toggle("显示效果"))),
        ];
    }

    static ButtonParams[] DisplayEffectRow() => RowBelow("显示_显示效果_", evtKey,
        Branch("材质").WithoutEffect(),
        Toggle("线框").WithoutEffect(),
        Branch("材质线框").WithoutEffect(),
        Push("Xray").WithoutEffect(),
        Push("边界框").WithoutEffect());

    /// <summary>
    /// Both usable buttons need an active node that is an IPivot, so they are also disabled when
    /// nothing is active.
    /// </summary>
    static ButtonParams[] PivotRow() => RowBelow("轴心_", evtKey,
        Toggle("调整轴心", ModelSublineCom.Get.isChangeAxis).Disabled(ActiveNode is not IPivot),
        Branch("磁力轴心").Disabled(),
        Push("重置轴心").Disabled(ActiveNode is not IPivot),
        Branch("磁力类型").Disabled());

    /// <summary>
    /// Lit for any type but None, so a type chosen in row 3 also counts as snapping being on.
    /// </summary>
    static ButtonParams[] MagnetRow() =>
        RowBelow("磁力_", evtKey, Toggle("磁力平移", Magnetism != MagnetismType.None), Branch("磁力类型"));

    static ButtonParams[] MagnetTypeRow() => Row(magneticsmKey,
        magnetTypes.Select(static entry => Choice(entry.Label, entry.Type == Magnetism).Disabled(entry.Type == MagnetismType.Line)));

    static void OnValueChange(float value)
    {
        // The number stands for a switch, so only exactly 0 and 1 count. An input of 0.5 changes
        // nothing.
        if (value is 0 or 1) EditDisplay(OperType.SetActive, value == 1);
    }

    static void EditDisplay(OperType operation, bool isOn)
    {
        // Closes the row of display effects before the edit is sent.
        Bottom.Remove(3);
        EditSelection(operation, isOn);
    }

    void SetIsAdjAxis(bool isOn)
    {
        // Set in both directions, so ending the mode through the button also clears it, and
        // closing the row later sends no second message.
        isAdjustingPivot = isOn;
        if (isOn) EventManager.Tips("拖动圆环移动轴心，物体保持不动；再次点击“调整轴心”结束");
        Send(Method.EditSublineInfo, new EditSublineInfo { OperType = GizmoEdit.SetIsAdjAxis, OptBool = isOn });
    }

    void EndPivotAdjustment()
    {
        if (!isAdjustingPivot) return;
        SetIsAdjAxis(false);
    }

    void OnRowsRemoved(int firstRow)
    {
        // Removal takes away firstRow and the rows after it. A value of 1 or 2 includes the pivot
        // row and ends the mode; 3 leaves it open, and the adjustment goes on.
        if (firstRow <= 2) EndPivotAdjustment();
    }

    static void OnMagnetSwitch(bool isOn)
    {
        // The row of types marks its choice when it is built, so it would still show the former
        // type after the switch.
        Bottom.Remove(3);
        // Switching on starts with the grid, whichever type was used before.
        SetMagnetismType(isOn ? MagnetismType.Grid : MagnetismType.None, isOn);
    }

    // The button of the former type posts as well, with isOn false.
    static void SetMagnetismType(MagnetismType type, bool isOn)
    {
        Send(Method.EditSublineInfo, new EditSublineInfo { OperType = GizmoEdit.SetMagnetismType, OptValue = (int)type });
        // The check of isOn keeps the hint away when the grid button posts only because another
        // type was chosen.
        if (isOn && type == MagnetismType.Grid) EventManager.Tips("拖动圆圈会吸附到地面网格；要保持高度，请拖动箭头");
    }
}
