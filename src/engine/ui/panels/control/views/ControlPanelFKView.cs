/*
 * Lets the user pick bones from two sources that share one list of picks: the diagram's buttons
 * and the rows of a foldable bone tree. The tree is built by InitFKBonesView when it is opened, or
 * on Refresh if the figure has changed while it is open. Clicks on rows pass through
 * OnBoneViewBtnClick and OnSubBtnClick to the base class's Pick, which calls ShowPicks. That marks
 * buttons and rows alike and then lays out the tree, so building rows alone does not place them.
 */
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>Picks bones, on the diagram or in a tree of all the figure's bones.</summary>
sealed class ControlPanelFKView() : ControlPanelPickingView("CONTROL_PANEL_FK_VIEW_EVENT", "CONTROL_PANEL_MAIN_FK_EVENT")
{
    const float RowHeight = 28;
    const float RowSpace = 2.71f;
    const float SpaceBelowRows = 25;
    const float FoldMarkerWidth = 20;

    readonly ClickKey<string> boneViewEventKey = new("CONTROL_PANEL_BONE_VIEW_EVENT");
    readonly ClickKey<string> subEventKey = new("CONTROL_PANEL_FK_VIEW_SUB_EVENT");   // picks a bone without the tree
    /// <summary>
    /// The order matters: ResizeBonesView finds the descendants of a folded row by their coming
    /// straight after it with a greater depth.
    /// </summary>
    readonly OrderedDictionary<string, ControlPanelButton> boneButtonDic = [];   // depth first
    RectNode fkbonesView = null!;
    RectNode fkbonesViewContent = null!;
    IKComponent? listed;   // the figure whose bones the tree shows

    public bool IsListOpen => fkbonesView.Object.Active;

    /// <summary>
    /// A bone may have both a button and a row; Union yields its name once, so that it is not
    /// picked twice.
    /// </summary>
    protected override IEnumerable<string> PickableNames => buttonDic.Keys.Union(boneButtonDic.Keys);
    protected override string HandleName(string button) => "fk" + button;

    protected override void Created()
    {
        base.Created();
        fkbonesView = round.New("fkbonesView").Fill();
        // Leaves a column one button wide, plus a gap, free on both sides for the corner grids.
        fkbonesView.SizeDelta = new(-2 * (ControlPanelButtonGrid.ButtonSize.X + RowSpace), 0);
        fkbonesView.AddImage(Look.Black, Look.Corner, hitTarget: true);
        fkbonesViewContent = fkbonesView.New("content").Fix(0, 0);
        // Anchors the content at the top left, so that it grows downwards as rows are added.
        fkbonesViewContent.AnchorMin = fkbonesViewContent.AnchorMax = fkbonesViewContent.Pivot = new(0, 1);
        fkbonesView.Add<ScrollView>(scroll =>
        {
            scroll.Viewport = fkbonesView;
            scroll.Content = fkbonesViewContent;
        });
        fkbonesView.Object.Active = false;
        Own(boneViewEventKey.AddListener(OnBoneViewBtnClick));
        Own(subEventKey.AddListener(OnSubBtnClick));
    }

    public override void Refresh()
    {
        ShowDiagram(Diagrams.FK);
        ShowBodyButtons("FK模式");
        leftDownGrid.Set(Toggle("FK骨骼列表", IsListOpen).Posts(eventKey));
        if (IsListOpen && listed != Rig) InitFKBonesView();   // the same figure's tree stays unfolded
        base.Refresh();
    }

    protected override void OnBtnClick(bool isOn, string name)
    {
        base.OnBtnClick(isOn, name);
        if (name != "FK骨骼列表") return;
        fkbonesView.Object.Active = isOn;
        if (isOn) InitFKBonesView();
        EventManager.Post(UIEvent.CONTROL_PANEL_UPDATE_DATA);
    }

    void OnBoneViewBtnClick(bool isOn, string name)
    {
        LogTools.Log($"CONTROL_PANEL_BONE_VIEW_EVENT:{name}:{isOn}");
        OnSubBtnClick(isOn, name);
    }

    void OnSubBtnClick(bool isOn, string name)
    {
        LogTools.Log($"CONTROL_PANEL_MAIN_FK_SUB_EVENT:{name}:{isOn}");
        // A name that the engine does not know as a handle or bone is logged but neither picked
        // nor sent.
        if (IKFKControlCom.Get.IsIKFK(HandleName(name))) Pick(isOn, name);
    }

    protected override void ShowPicks()
    {
        base.ShowPicks();
        foreach (var (name, row) in boneButtonDic)
        {
            row.isSelected = multiSelectedList.Contains(name);
            // Rows cannot be folded during a multi-selection, so the whole tree is open for as long as that lasts.
            if (row.isMultiSelect != isMultiSelect) row.isExtended = row.isMultiSelect = isMultiSelect;
        }
        ResizeBonesView();
    }

    void InitFKBonesView()
    {
        foreach (var row in boneButtonDic.Values) row.Object.Destroy();
        boneButtonDic.Clear();
        listed = Rig;
        IKFKControlCom.Get.GetBonesData((name, depth, isLeaf) =>
        {
            var record = (isLeaf ? Toggle(name) : Branch(name)).Posts(boneViewEventKey);
            // The row gives up its indent on the left and a gap on the right, so rows of all
            // depths end at the same edge.
            var width = fkbonesView.Size.X - Indent(depth) - RowSpace;
            var row = boneButtonDic[name] = ControlPanelButton.Create(fkbonesViewContent, record, new(width, RowHeight));
            row.col = depth;
            row.text.Align = Align.Left;
            row.text.Node.InsetLow = new(Grid.Gap / 2, 0);
            // Keeps the caption of a branch from running under its fold marker.
            if (!isLeaf) row.text.Node.InsetHigh = new(-FoldMarkerWidth, 0);
            row.Node.AnchorMin = row.Node.AnchorMax = row.Node.Pivot = new(0, 1);
        });
    }

    /// <summary>
    /// Half a row height per level: depth 2 gives 2.71 + 2 * 28 / 2 = 30.71.
    /// </summary>
    static float Indent(int depth) => RowSpace + depth * RowHeight / 2;

    /// <summary>Shows the rows whose ancestors are all unfolded, one below the other.</summary>
    void ResizeBonesView()
    {
        var y = RowSpace;
        // The depth of the last shown row if that is folded, otherwise no limit. With a folded row
        // at depth 1, the following rows at depth 2 or more are hidden until one at depth 1 or
        // less appears, which sets the limit anew. A leaf that counts as folded hides nothing,
        // since the row after it is never deeper.
        var foldedDepth = int.MaxValue;
        foreach (var row in boneButtonDic.Values)
        {
            row.Object.Active = row.col <= foldedDepth;
            if (!row.Object.Active) continue;
            foldedDepth = row.isExtended ? int.MaxValue : row.col;
            row.Node.Anchored = new(Indent(row.col), -y);
            y += RowHeight + RowSpace;
        }
        // Only shown rows count. Three of them give 3 * 30.71 + 25 = 117.13, the last gap being
        // replaced by the space below; an empty tree has no height.
        fkbonesViewContent.Size = new(fkbonesView.Size.X, boneButtonDic.Count == 0 ? 0 : y - RowSpace + SpaceBelowRows);
    }
}
