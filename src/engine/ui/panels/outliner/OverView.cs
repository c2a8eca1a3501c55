/*
 * Shows the scene's nodes as a recycled list and turns clicks on rows and buttons into messages to
 * the engine. UpdateView reads the selection from ObjSelectCom first, then rebuilds the rows and
 * both button strips from it, since all of them depend on selected and currentSelect. A click on a
 * row does not change these fields itself: it sends a select or unselect message, and the next
 * UpdateView picks up the outcome. Only folding is kept here, in foldedIndexes.
 */
using Tovix.Platform;
using Tovix3;
using VuVOD;
using static RuruzAdi.Menu;
using static Tovix3.SetSelectionMode.Types;
using CopyKind = Tovix3.CopyObject.Types.OperType;
using GroupEdit = Tovix3.EditGroup.Types.OperType;
using SelectionEdit = Tovix3.EditCurSelectNodes.Types.OperType;

namespace RuruzAdi;

/// <summary>The outliner: the scene as an indented list, with buttons that act on the selection.</summary>
public sealed class OverView : BaseView
{
    /// <summary>
    /// The place of "复制" in RefreshLeft, counted from 0, so that the extra row opens beside it.
    /// Change both together.
    /// </summary>
    const int CopyButtonIndex = 7;

    static readonly ClickKey<string> eventKey = new(UIEvent.ON_OVER_VIEW_BUTTON_CLICK);

    readonly List<(ArchiveBase Node, int Depth)> rows = [];
    readonly HashSet<ArchiveBase> selected = [];
    /// <summary>
    /// Holds node indexes, not row positions, so a fold stays with its node when rows move.
    /// </summary>
    readonly HashSet<int> foldedIndexes = [];

    ButtonStrip topButtons = null!;
    ButtonStrip leftButtons = null!;
    SceneObject copyButtons = null!;
    RecyclingList list = null!;
    /// <summary>The node selected last. For a bone or a handle it is the figure.</summary>
    ArchiveBase? currentSelect;

    static OverView() => Templates.Add("ui/overview/overview", static root =>
    {
        PanelFrame.AddTo(root, PanelSlot.Outliner, Grid.Wide(4) + 2 * Grid.Gap);
        root.Add<OverView>();
    });

    /// <summary>
    /// Any mode other than Single counts as multiple selection.
    /// </summary>
    static bool isMultiSelect => ObjSelectCom.Get.selectMode != SelectionMode.Single;

    protected override void BindEvent()
    {
        Own(eventKey.AddListener(OnOutsideButtonClick));
        this.Listen(UIEvent.ON_OVER_VIEW_CHILD_CLICK, OnChildClick);
    }

    protected override void Init()
    {
        topButtons = ButtonStrip.Top(rect);
        leftButtons = ButtonStrip.Left(rect);
        var scroll = rect.AddList();
        list = scroll.Add<RecyclingList>(added =>
        {
            added.View = scroll;
            added.Row = OverViewButton.AddPrototype(scroll.Content!);
            added.Spacing = PanelParts.RowGap;
            added.Fill = (row, index) => ShowRow(row.Object.Below<OverViewButton>()!, index);
        });
        copyButtons = rect.AddSideRow(CopyButtonIndex, Row(eventKey, Push("复制属性"), Push("复制自身")));
    }

    protected override void UpdateView()
    {
        // Kept so that the list scrolls and the copy row closes only when the selection has
        // changed; other refreshes leave the user's scroll position alone.
        var previous = currentSelect;
        UpdateSelect();
        if (currentSelect != previous) copyButtons.Active = false;
        RefreshRight();
        RefreshTop();
        RefreshLeft();
        // Must follow RefreshRight, which fills rows. A node hidden in a folded group is not found
        // and gives -1, which Reveal ignores.
        if (currentSelect != previous) Reveal(rows.FindIndex(row => row.Node == currentSelect));
    }

    void UpdateSelect()
    {
        selected.Clear();
        currentSelect = null;
        // Skips nodes that are no longer alive; the last living one ends up in currentSelect.
        foreach (var item in ObjSelectCom.Get.Selected)
            if (item.archiveBase.Alive()) selected.Add(currentSelect = item.archiveBase);
    }

    void RefreshRight()
    {
        rows.Clear();
        // Folds are ignored during multiple selection, so members of folded groups can be picked,
        // too. They apply again in single mode.
        SceneTree.Walk(rows, node => !isMultiSelect && foldedIndexes.Contains(node.index));
        // Setting the count shuffles the row objects, which would send a click in progress to another node.
        if (list.Count != rows.Count) list.Count = rows.Count;
        // With an unchanged count nothing else would redraw the rows, so each one is shown again
        // at its present index.
        foreach (var button in list.Object.AllBelow<OverViewButton>()) ShowRow(button, button.index);
    }

    void ShowRow(OverViewButton button, int index)
    {
        var (node, depth) = rows[index];
        button.index = index;
        // A row whose node has died keeps its old look until the rows are next rebuilt.
        if (node.Alive()) button.Show(node, depth, selected.Contains(node), isExtended: !foldedIndexes.Contains(node.index));
    }

    void Reveal(int index)
    {
        if (index < 0) return;
        var scroll = list.View!;
        var top = index * (Grid.Cell + list.Spacing);
        // Scrolls only as far as needed. With a viewport four cells high the offset may lie
        // between top - 3 cells and top; a row already in full view leaves it unchanged. The
        // viewport must be at least one cell high, or Math.Clamp throws.
        scroll.Offset = Math.Clamp(scroll.Offset, top + Grid.Cell - scroll.Viewport!.Size.Y, top);
    }

    void RefreshTop() => topButtons.Show(Row(eventKey,
        Toggle("多选", isMultiSelect),
        Push("打组"),
        Push("解组").Disabled(isMultiSelect || currentSelect == null || !OverViewButton.IsGroup(currentSelect)),
        Push("关闭")));

    void RefreshLeft()
    {
        // In multiple mode the buttons stay usable even with nothing selected.
        var isIdle = currentSelect == null && !isMultiSelect;
        if (isIdle) copyButtons.Active = false;
        leftButtons.Show(Row(eventKey,
            Toggle("动画开启").Disabled(),
            Toggle("阴影开启").Disabled(),
            Toggle(TopMenuInfo.LockLabel, TopMenuInfo.IsSelectionLocked).Disabled(isIdle),
            Toggle(TopMenuInfo.VisibleLabel, TopMenuInfo.IsSelectionShown).Disabled(isIdle),
            Branch("着色").Disabled(),
            Push("删除").Disabled(isIdle),
            Push("粘贴").Disabled(isIdle || isMultiSelect),
            Branch("复制", copyButtons.Active).Disabled(isIdle),
            Push("重置").Disabled(isIdle)));
    }

    /// <summary>
    /// Takes the node's index, not its row. An unselected node gets selected, replacing the current
    /// one in single mode. A selected node gets unselected, except that a group or scene in single
    /// mode folds or unfolds instead.
    /// </summary>
    void OnChildClick(int index)
    {
        if (Ring.Get.GetGoEntity(index)?.Get<ArchiveBase>() is not { } node) return;
        BaseButton.FinishEarlierEdits();
        UpdateView();   // an earlier click in this frame may have selected the node
        if (!selected.Contains(node))
        {
            if (!isMultiSelect && currentSelect != null) Deselect(currentSelect);
            Send(Method.SelectObject, new SelectObject { Object = index });
        }
        else if (isMultiSelect || !OverViewButton.IsGroup(node)) Deselect(node);
        else
        {
            // Add returns false if the index is already there, so this line toggles the fold.
            if (!foldedIndexes.Add(index)) foldedIndexes.Remove(index);
            UpdateView();
        }
    }

    static void Deselect(ArchiveBase node) => Send(Method.UnSelectObject, new UnSelectObject { Object = node.index });

    void OnOutsideButtonClick(bool isOn, string label)
    {
        // A click on any other button closes the copy row.
        copyButtons.Active = label == "复制" && isOn;   // it covers a row of the list
        switch (label)
        {
            case "多选":
                var mode = isOn ? SelectionMode.Multi : SelectionMode.Single;
                Send(Method.SetSelectionMode, new SetSelectionMode { Mode = mode });
                EventManager.Post(MODEL_EVENT.UPDATE_SELECT_MODE, mode);
                break;
            case "打组": Send(Method.EditGroup, new EditGroup { OperType = GroupEdit.CreateBySelect }); break;
            case "解组": OnUnGroupBtnClick(); break;
            case "关闭": EventManager.Post(UIEvent.SHOW_OVER_VIEW, false); break;
            case TopMenuInfo.VisibleLabel: SelectionEdits.Send(SelectionEdit.SetActive, isOn); break;
            case TopMenuInfo.LockLabel: SelectionEdits.Send(SelectionEdit.SetLock, isOn); break;
            case "重置": SelectionEdits.Send(SelectionEdit.ResetAll, isOn); break;
            case "删除": Send(Method.DelObject, new DelObject()); break;
            case "复制自身": Copy(CopyKind.CopySelf); break;
            case "复制属性": Copy(CopyKind.CopyProperty); break;
            case "粘贴": Copy(CopyKind.PasteProperty); break;
        }
    }

    static void Copy(CopyKind kind) => Send(Method.CopyObject, new CopyObject { OperType = kind });

    void OnUnGroupBtnClick()
    {
        // A group is dissolved by a message, whereas a scene set is first unselected and then
        // removed directly. An empty set only gives a tip.
        if (currentSelect is ArchiveGroup) Send(Method.EditGroup, new EditGroup { OperType = GroupEdit.Remove });
        else if (currentSelect is ArchiveScene { sceneObjects.Count: 0 }) EventManager.Tips("场景本身没有可解组的成员");
        else if (currentSelect is ArchiveScene set)
        {
            InputCom.Get.UnSelectTargetObject();
            set.RemoveScene();
        }
    }
}
