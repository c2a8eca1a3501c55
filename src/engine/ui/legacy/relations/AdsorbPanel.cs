/*
 * Shows the attachment entries of one object as rows and turns clicks into SetAdsorbNode commands.
 * The panel does not change its own entries: SendInfo2 sends a command, and the rows follow when
 * ON_UPDATE_ADSORBNODE delivers a node or UpdateView reads one from AdsorbCom. Both ways end in
 * UpdateInfoShow, which sets curNode, infos and the list's count together.
 */
using System.Globalization;
using Tovix.Platform;
using Tovix3;
using VuVOD;
using static RuruzAdi.PanelTools;
using static Tovix3.SetAdsorbNode.Types;

namespace RuruzAdi;

/// <summary>
/// Lists and edits the bones to which an object can be attached. It shows the object that was selected when it opened. If there was none,
/// it is empty, and edits the last one.
/// </summary>
public sealed class AdsorbPanel : BaseSimpleView
{
    const int Cells = 7;

    RecyclingList list = null!;
    ArchiveBase? curTartget;
    bool isEmpty;
    AdsorbNode? curNode;
    AdsorbInfo[] infos = [];

    static AdsorbPanel() => LegacyWindow.Register<AdsorbPanel>();

    protected override void BindEvent() => this.Listen(UIEvent.ON_UPDATE_ADSORBNODE, node =>
    {
        // Updates are ignored while the panel is off, because TurnedOn reads the node again. A
        // delivered node becomes curNode, so later commands go to its TargetIndex.
        if (IsOn) UpdateInfoShow(node);
    });

    protected override void Init()
    {
        rect.Toolbar("吸附",
            Button("新建", OnNewBtnClick), Button("切换", OnChangeBtnClick), Button("全部删除", OnDeleteBtnClick));
        list = rect.List(Cells, lines: 5, BuildRow);
        list.Row!.Size = list.Row.Size with { Y = Grid.Cell };
        list.Fill = FillRow;
    }

    static RectNode BuildRow(RectNode content)
    {
        const float LineHeight = Grid.Cell / 2;
        var row = content.Cell("");
        foreach (var (i, name) in ((string[])["indexTe", "pathTe", "posTe", "angleTe"]).Index())
        {
            // The labels form two columns and two lines: i = 0 gets column 0 and offset
            // LineHeight, while i = 3 gets column 1 and offset 0.
            var place = row.New(name).Place(Grid.Gap + i % 2 * 3 * Grid.Step, (1 - i / 2) * LineHeight, Grid.Wide(3), LineHeight);
            place.AddLabel(align: Align.Left).BestFit = ((int)Look.SmallestSize, (int)Look.SmallestSize + 2);
        }
        var removeBtn = row.Button("移除");
        removeBtn.Face!.Color = Look.Black;
        removeBtn.Node.Place(Grid.Wide(Cells) - Grid.Cell, Grid.Gap, Grid.Cell - Grid.Gap, Grid.Cell - 2 * Grid.Gap);
        return row;
    }

    void FillRow(RectNode row, int index)
    {
        var info = infos[index];
        row.Get<Image>()!.Color = info.IsOn ? Look.Lit : Look.Dark;
        Show("indexTe", $"index:{info.Index}");
        Show("pathTe", "path:" + info.BoneInfo?.Path);
        Show("posTe", "pos:" + Format(info.PosOffset ?? new()));
        Show("angleTe", "angle:" + Format(info.AngleOffset ?? new()));
        var removeBtn = row.Object.Below<PushButton>()!;
        // Rows are reused, so the listener for the entry shown before must go, or one click would
        // remove that entry too.
        removeBtn.DropListeners();
        removeBtn.Clicked += () => SendInfo2(OperType.Del, info.Index, null);

        void Show(string label, string text) => row.Child(label)!.Get<Label>()!.Text = text;
    }

    /// <summary>
    /// The invariant culture keeps the point as decimal sign, as in (1.50,0.00,2.00); a decimal
    /// comma would blend with the separators.
    /// </summary>
    static string Format(Position p) => string.Create(CultureInfo.InvariantCulture, $"({p.X:f2},{p.Y:f2},{p.Z:f2})");

    protected override void TurnedOn()
    {
        var selected = ArchiveCom.SelectedNode;
        // Without a selection the earlier target is kept for the buttons, while isEmpty keeps its
        // entries off the list.
        curTartget = selected ?? curTartget;
        isEmpty = selected == null;
        UpdateView();
    }

    protected override void UpdateView() =>
        UpdateInfoShow(!isEmpty && curTartget.Alive() ? AdsorbCom.Get.GetAdsorb(curTartget.index) : null);

    void UpdateInfoShow(AdsorbNode? node)
    {
        curNode = node;
        infos = [.. node?.Infos ?? []];
        list.Count = infos.Length;
    }

    // The engine numbers new entries and ignores the index that is sent.
    public void OnNewBtnClick() => TransformTreeView.SetShow((actorIndex, name, path) =>
        SendInfo2(OperType.Add, 0, new() { ActorIndex = actorIndex, Name = name, Path = path }));

    public void OnChangeBtnClick()
    {
        Log.Info("切换");
        BaseButton.FinishEarlierEdits();   // An earlier click in this frame may have asked for the next one already.
        if (infos.Length == 0) return;
        // FindIndex returns -1 if no entry is on, which selects entry 0. With three entries and
        // the last one on, (2 + 1) % 3 wraps to 0.
        var next = infos[(Array.FindIndex(infos, static info => info.IsOn) + 1) % infos.Length];
        SendInfo2(OperType.Select, next.Index, next.BoneInfo);
    }

    public void OnDeleteBtnClick()
    {
        Log.Info("删除");
        SendInfo2(OperType.DelAll, -1, null);
    }

    void SendInfo2(OperType operType, int index, ActorBoneInfo? info)
    {
        // The shown node decides the target, and the remembered object is the fallback. The
        // command is dropped if there is neither, or if Ring finds no object with that index.
        if ((curNode?.TargetIndex ?? curTartget?.index) is not { } propIndex || Ring.Get.GetGoEntity(propIndex) == null) return;
        // After a command the target counts as shown, so the next UpdateView reads its entries.
        isEmpty = false;
        Menu.Send(Method.SetAdsorbNode, new SetAdsorbNode { OperType = operType, Info = info, PropIndex = propIndex, Index = index });
    }
}
