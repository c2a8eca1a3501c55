/*
 * Builds the left column and the one row that can be open beside it. RefeshLeft fills the column
 * to suit the current view. A click that names neither a command nor a view reaches HideOrShowRow,
 * which takes the content from RowOf and hands it to FillRow and PlaceRow; UpdateRow later refills
 * the same row in place. openRow and openRowButton are set together and cleared together by
 * CloseRow. Buttons posted with leftEventKey come back to OnLeftBtnClick, which turns them into
 * commands.
 */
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

    ButtonGroup leftGroup = null!;
    ButtonGroup? openRow;
    string? openRowButton;
    /// <summary>
    /// The ID of the quick selection clicked last, on which the delete button acts. UpdateView sets
    /// it back to NoSlot when the figure changes, because IDs refer to the lists of one figure.
    /// </summary>
    int quickSelectIndex = NoSlot;
    int quickDisplayIndex = NoSlot;

    void CreateLeftColumn()
    {
        Get<PanelFrame>()!.Placed += () =>
        {
            if (openRow != null) PlaceRow(openRow);
        };
        leftGroup = ButtonGroup.Create(rect, Array.Empty<ButtonParams>(), 0);
        leftGroup.Get<ButtonGrid>()!.sortType = ButtonGrid.SortType.Vertical;
        ((RectNode)leftGroup.Transform).Fix(Grid.Cell, rect.Size.Y).Anchored = new(Grid.Gap, 0);
    }

    void RefeshLeft()
    {
        // PlaceRow finds the opener among the column's buttons, so the row is closed before those
        // buttons are replaced.
        CloseRow();
        leftGroup.RefeshButtons(Row(eventKey, curView.IsExpression ? ExpressionColumn() : BodyColumn(!curActor.Alive())));
    }

    static ButtonParams[] BodyColumn(bool isEmpty) =>
    [
        Push("关闭"), Branch("操作").Disabled(), Branch("IKFK显示").Disabled(isEmpty), Branch("控制显示").Disabled(isEmpty),
        Branch("控制选取").Disabled(isEmpty), Toggle("角度限制").Disabled(), Toggle("骨骼弹性").Disabled(),
        CaptureToggle(false).Disabled(isEmpty), Push("躯干控制").Disabled(isEmpty),
    ];

    static ButtonParams CaptureToggle(bool isOn) => Toggle("动作捕捉", isOn).Styled(ButtonDefines.mainUIToggleColor);

    /// <summary>
    /// The Empty button holds the place of the capture toggle, so the column has nine entries in
    /// either case, as many as BodyColumn, and the buttons below it do not shift.
    /// </summary>
    ButtonParams[] ExpressionColumn() =>
    [
        Push("关闭"),
        curView is ControlPanelMotionCaptureView ? CaptureToggle(true) : new("Empty", ButtonType.EmptyButton, ButtonState.Disable),
        Choice("操作").Disabled(), Branch("控制显示").Disabled(), Branch("控制选取").Disabled(),
        Toggle("骨骼弹性").Disabled(), Push("表情捕捉").Disabled(), Push("表情混合").Disabled(), Push("表情控制"),
    ];

    void HideOrShowRow(string button, bool isOn)
    {
        // An "off" event closes the row only if it comes from the button that opened it. If
        // another button's row has taken over, the former button's event must leave the new row
        // open.
        if (!isOn && button == openRowButton) CloseRow();
        if (!isOn || !curActor.Alive() || RowOf(button, curActor) is not { } content) return;
        // The old row closes only after the checks, so a name for which RowOf has no content
        // leaves an open row untouched.
        CloseRow();
        openRow = ButtonGroup.Create(rect, Array.Empty<ButtonParams>(), 0);
        // Set this before FillRow, because PlaceRow uses it to find the height at which the row
        // belongs.
        openRowButton = button;
        FillRow(openRow, content);
        // The buttons that every row has are at its end.
        openRow.Get<ScrollView>()!.Offset = openRow.GetWidth();
    }

    void CloseRow()
    {
        openRow?.Object.Destroy();
        openRow = null;
        openRowButton = null;
    }

    void UpdateRow()
    {
        if (openRow != null && curActor.Alive() && RowOf(openRowButton!, curActor) is { } content) FillRow(openRow, content);
    }

    void FillRow(ButtonGroup row, object content)
    {
        if (content is ButtonParams[] buttons) row.Update(buttons);
        else row.Update((BaseButtonCombine[])content);
        PlaceRow(row);
    }

    /// <summary>Puts the row beside its button, on the side of the panel where the window has more room. A longer row scrolls.</summary>
    void PlaceRow(ButtonGroup row)
    {
        var (left, right) = Get<PanelFrame>()!.RoomBeside;
        // The left side wins if the whole row fits there or if it has at least as much room as the
        // right. With a row of 500, left 300 and right 400, the test is 300 >= 400, so the row
        // goes right, is cut to 400 and scrolls. With left 600 it stays left, even if the right
        // has 900. Clamp needs a row at least Grid.Step wide.
        var isOnLeft = left >= Math.Min(row.GetWidth(), right);
        var width = Math.Clamp(isOnLeft ? left : right, Grid.Step, row.GetWidth());
        var opener = leftGroup.Buttons.FirstOrDefault(button => button.Object.Name == openRowButton)?.Transform as RectNode;
        var node = ((RectNode)row.Transform).Fix(width, Grid.Cell);
        // X counts from the panel's left edge: minus the width ends the row at that edge, and the
        // panel's own width starts it at the right edge. If the opener is not found, y falls back
        // to 0.
        node.Anchored = new(isOnLeft ? -width : rect.Size.X, opener?.Anchored.Y ?? 0);
        row.EnableScroll(node.Size);
    }

    /// <summary>The buttons or combiners of the row that a button of the left column opens; null if it opens none.</summary>
    object? RowOf(string button, ArchiveActor actor) => button switch
    {
        "控制选取" => SlotRow("选取", quickSelectIndex != NoSlot && actor.quickSelects.Any(set => set.ID == quickSelectIndex),
            actor.quickSelects.Where(static set => set.ID != NoSlot).Select(static set =>
                SmallPush($"快捷\n选取{set.ID + 1}").Posts(leftEventKey, $"快捷选取_{set.ID}"))),
        "控制显示" => SlotRow("显示", quickDisplayIndex != NoSlot && actor.quickDisplays.Any(set => set.ID == quickDisplayIndex),
            actor.quickDisplays.Where(static set => set.ID != NoSlot).Select(static set =>
                Toggle($"快捷\n显示{set.ID + 1}", set.IsShow).Styled(ButtonDefines.buttonViewSmallFont)
                    .Posts(leftEventKey, $"快捷显示_{set.ID}"))),
        "操作" => Row(eventKey, SmallPush("Paste Pose"), SmallPush("Copy Pose"), SmallPush("Reset"),
            SmallPush("Set\nkey").Posts(eventKey, "Setkey")),
        "IKFK显示" => (BaseButtonCombine[])
        [
            .. new[] { "FK透明", "IK透明", "FK尺寸", "IK尺寸" }.Select(static title => Titled(title, Value(100).Disabled())),
            Many(Row(leftEventKey, Toggle("FK显示", actor.isShowFK), Toggle("IK显示", actor.isShowIK))),
        ],
        _ => null,
    };

    /// <summary>
    /// The slots come in reverse order, with delete and save after them at the end, the part to
    /// which HideOrShowRow scrolls a new row. Deleting needs a clicked slot that the figure still
    /// has, and both kinds of saving need at least one selected handle.
    /// </summary>
    static ButtonParams[] SlotRow(string kind, bool canDelete, IEnumerable<ButtonParams> slots) => Row(leftEventKey,
    [
        .. slots.Reverse(),
        Push("删除" + kind).Disabled(!canDelete),
        Push("保存" + kind).Disabled(IKFKControlCom.Get.GetSelectedIKFKNames().Length == 0),
    ]);

    void OnLeftBtnClick(bool isOn, string path)
    {
        // A slot button carries its ID after the underscore. The set with ID 2 is captioned 3 and
        // posts "快捷选取_2", which splits in two; TryParse then writes 2 straight into
        // quickSelectIndex, where a later delete finds it. Names that match no case are ignored.
        switch (path.Split('_'))
        {
            case ["快捷选取", var slot] when int.TryParse(slot, out quickSelectIndex):
                Send(new() { OperType = OperType.QuickSelect, Index = quickSelectIndex });
                break;
            case ["快捷显示", var slot] when int.TryParse(slot, out quickDisplayIndex):
                Send(new() { OperType = OperType.QuickDisplay, Index = quickDisplayIndex, OptBool = isOn });
                break;
            case ["保存选取"]: Send(new() { OperType = OperType.SaveSelection }); break;
            case ["保存显示"]: Send(new() { OperType = OperType.SaveDisplay }); break;
            case ["删除选取"]: Send(new() { OperType = OperType.DeleteSelection, Index = quickSelectIndex }); break;
            case ["删除显示"]: Send(new() { OperType = OperType.DeleteDisplay, Index = quickDisplayIndex }); break;
            case ["IK显示"]: Send(new() { OperType = OperType.IkmainSwitch, OptBool = isOn }); break;
            case ["FK显示"]: Send(new() { OperType = OperType.FkmainSwitch, OptBool = isOn }); break;
        }
    }
}
