/*
 * Draws one captioned line for each entry of the rows table and keeps its numbers in step with the
 * current scene. The static constructor registers the template, Init builds the lines and stores
 * their number labels in counts, and UpdateView fills those labels. Table and labels are matched
 * by position, so both must stay in the same order.
 */
using System.Globalization;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The numbers of objects and triangles in the scene.</summary>
public sealed class StatisticsView : BaseView
{
    const float Width = 3 * Grid.Step + Grid.Gap;
    const float RowHeight = 38;
    const float Margin = 2 * Grid.Gap;

    static readonly (string Caption, Func<GetProjectInfo, long> Count)[] rows =
    [
        ("个数", static info => info.Num),
        ("面数", static info => info.Tris),
        ("角色", static info => info.Actor),
        ("道具", static info => info.Prop),
        ("场景", static info => info.Scene),
        ("面片", static info => info.Quad),
        ("特效", static info => info.Effect),
        ("摄像机", static info => info.Camera),
        ("灯光", static info => info.Light),
        ("路径", static info => info.Path),
        ("定位器", static info => info.Locator),
        ("关系节点", static info => info.Relation),
        ("组", static info => info.Group),
        ("音频", static info => info.Audio),
    ];

    readonly List<Label> counts = [];

    static StatisticsView() => Templates.Add("ui/statisticsview/statisticsview", static root =>
    {
        // The height follows the table: 14 entries take 14 * 38 = 532 units, plus the room for
        // title bar and margins.
        PanelFrame.AddTo(root, PanelSlot.Statistics, Width, rows.Length * RowHeight + Grid.Step + Margin + Grid.Gap);
        root.Add<StatisticsView>();
    });

    protected override void Init()
    {
        rect.AddTitleBar("项目信息", static () => EventManager.Post(UIEvent.SHOW_STATISTICS_VIEW, false));
        foreach (var (i, (caption, _)) in rows.Index())
        {
            // Offsets grow upwards, so the index is reversed to put the first entry on top: it
            // lies 13 * 38 = 494 above the margin, the last one 0.
            var row = rect.New(caption).Place(Margin, Margin + (rows.Length - 1 - i) * RowHeight, Width - 2 * Margin, RowHeight);
            row.New("desTe").Fill().AddLabel(caption, Align.Left).Color = Look.White with { W = 0.6f };
            counts.Add(row.New("numTe").Fill().AddLabel(align: Align.Right));
        }
    }

    protected override void UpdateView()
    {
        var info = AssetsCom.Get.GetCurSceneInfo();
        foreach (var (row, label) in rows.Zip(counts)) label.Text = row.Count(info).ToString(CultureInfo.InvariantCulture);
    }
}
