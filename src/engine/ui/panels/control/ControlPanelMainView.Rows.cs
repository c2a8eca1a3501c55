using Tovix.Platform;
using Tovix3;
using static RuruzAdi.Menu;
using static Tovix3.IKFKOperation.Types;

namespace RuruzAdi;

// The left column and the rows that open beside it.
sealed partial class ControlPanelMainView
{
    const int NoSlot = -1;

    static readonly ClickKey<string> leftEventKey = new("CONTROL_PANEL_MAIN_VIEW_LEFT_EVENT");
    static readonly ClickKey<int> quickSelectKey = new("快捷选取");
    static readonly ClickKey<int> quickDisplayKey = new("快捷显示");

    ButtonGroup leftGroup = null!;
    ButtonGroup? openRow;
    string? openRowButton;
    int quickSelectIndex = NoSlot;
    int quickDisplayIndex = NoSlot;

    void BindRowEvents()
    {
        Own(leftEventKey.AddListener(OnLeftBtnClick));
        Own(quickSelectKey.AddListener((_, slot) =>
        {
            quickSelectIndex = slot;
            Send(new() { OperType = OperType.QuickSelect, Index = slot });
        }));
        Own(quickDisplayKey.AddListener((isOn, slot) =>
        {
            quickDisplayIndex = slot;
            Send(new() { OperType = OperType.QuickDisplay, Index = slot, OptBool = isOn });
            UpdateSlotButtons();
        }));
    }

    void CreateLeftColumn()
    {
        leftGroup = ButtonGroup.Create(rect, Array.Empty<ButtonParams>(), 0);
        leftGroup.Get<ButtonGrid>()!.sortType = ButtonGrid.SortType.Vertical;
        ((RectNode)leftGroup.Transform).Fix(Grid.Cell, rect.Size.Y).Anchored = new(Grid.Gap, 0);
    }

    void RefeshLeft()
    {
        CloseRow();
        quickSelectIndex = quickDisplayIndex = NoSlot;
        leftGroup.RefeshButtons(Row(eventKey, curView.IsExpression ? ExpressionColumn() : BodyColumn(!curActor.Alive())));
    }

    ButtonParams[] BodyColumn(bool isEmpty) =>
    [
        Push("关闭"), Branch("操作").Disabled(), Branch("IKFK显示").Disabled(isEmpty), Branch("控制显示").Disabled(isEmpty),
        Branch("控制选取").Disabled(isEmpty), Toggle("角度限制").Disabled(), Toggle("骨骼弹性").Disabled(),
        CaptureToggle(false).Disabled(isEmpty), Push("躯干控制").Disabled(isEmpty),
    ];

    static ButtonParams CaptureToggle(bool isOn) => Toggle("动作捕捉", isOn).Styled(ButtonDefines.mainUIToggleColor);

    ButtonParams[] ExpressionColumn() =>
    [
        Push("关闭"),
        curView is ControlPanelMotionCaptureView ? CaptureToggle(true) : new("Empty", ButtonType.EmptyButton, ButtonState.Disable),
        Choice("操作").Disabled(), Branch("控制显示").Disabled(),
        Branch("控制选取").Disabled(), Toggle("骨骼弹性").Disabled(), Push("表情捕捉").Disabled(), Push("表情混合").Disabled(), Push("表情控制"),
    ];

    void HideOrShowRow(string button, bool isOn)
    {
        if (!isOn && button == openRowButton) CloseRow();
        if (!isOn || !curActor.Alive() || CreateRow(button, curActor) is not { } row) return;
        CloseRow();
        openRow = row;
        openRowButton = button;
        UpdateSlotButtons();
        var opener = (RectNode)leftGroup.Buttons.First(candidate => candidate.Object.Name == button).Transform;
        // The row scrolls if it is longer than the space to the left of the window.
        var width = Math.Clamp(rect.ToWorld(new(rect.Box.Min, 0)).X / rect.WorldScale.X, Grid.Step, row.GetWidth());
        var node = ((RectNode)row.Transform).Fix(width, Grid.Cell);
        node.Anchored = new(-width, opener.Anchored.Y);
        row.EnableScroll(node.Size);
        row.Get<ScrollView>()!.Offset = row.GetWidth() - width;
    }

    void CloseRow()
    {
        openRow?.Object.Destroy();
        openRow = null;
        openRowButton = null;
    }

    ButtonGroup? CreateRow(string button, ArchiveActor actor) => button switch
    {
        "控制选取" => SlotRow("选取", actor.quickSelects.Where(static set => set.ID != NoSlot).Select(static set =>
            SmallPush($"快捷\n选取{set.ID + 1}").Posts(quickSelectKey, set.ID))),
        "控制显示" => SlotRow("显示", actor.quickDisplays.Where(static set => set.ID != NoSlot).Select(static set =>
            Toggle($"快捷\n显示{set.ID + 1}", set.IsShow).Styled(ButtonDefines.buttonViewSmallFont).Posts(quickDisplayKey, set.ID))),
        "操作" => ButtonGroup.Create(rect, Row(eventKey,
            SmallPush("Paste Pose"), SmallPush("Copy Pose"), SmallPush("Reset"), SmallPush("Set\nkey").Posts(eventKey, "Setkey")), 0),
        "IKFK显示" => ButtonGroup.Create(rect,
        [
            .. new[] { "FK透明", "IK透明", "FK尺寸", "IK尺寸" }.Select(static title => Titled(title, Value(100).Disabled())),
            Many(Row(leftEventKey, Toggle("FK显示", actor.isShowFK), Toggle("IK显示", actor.isShowIK))),
        ], 0),
        _ => null,
    };

    ButtonGroup SlotRow(string kind, IEnumerable<ButtonParams> slots) =>
        ButtonGroup.Create(rect, Row(leftEventKey, [.. slots.Reverse(), Push("删除" + kind), Push("保存" + kind)]), 0);

    void UpdateSlotButtons()
    {
        if (openRow == null) return;
        var hasSelection = IKFKControlCom.Get.GetSelectedIKFKNames().Length > 0;
        foreach (var button in openRow.Buttons)
        {
            bool? isEnabled = button.Object.Name switch
            {
                "保存选取" or "保存显示" => hasSelection,
                "删除选取" => quickSelectIndex != NoSlot,
                "删除显示" => quickDisplayIndex != NoSlot,
                _ => null,
            };
            if (isEnabled != null) button.SwitchState(isEnabled.Value ? ButtonState.Enable : ButtonState.Disable);
        }
    }

    void OnLeftBtnClick(bool isOn, string name)
    {
        switch (name)
        {
            case "保存选取": EditSlots(OperType.SaveSelection); break;
            case "保存显示": EditSlots(OperType.SaveDisplay); break;
            case "删除选取": EditSlots(OperType.DeleteSelection, quickSelectIndex); break;
            case "删除显示": EditSlots(OperType.DeleteDisplay, quickDisplayIndex); break;
            case "IK显示": Send(new() { OperType = OperType.IkmainSwitch, OptBool = isOn }); break;
            case "FK显示": Send(new() { OperType = OperType.FkmainSwitch, OptBool = isOn }); break;
        }
    }

    void EditSlots(OperType operation, int slot = 0)
    {
        Send(new() { OperType = operation, Index = slot });
        AfterCommands("ControlPanelRefreshQuickSets", () =>
        {
            if (openRowButton is { } button) HideOrShowRow(button, true);
        });
    }
}
