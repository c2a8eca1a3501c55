/*
 * Builds the path toolbar, where most buttons send one operation with the selected path's index.
 * The edit toggle sends nothing; it sets EditEnable on the path itself, and UpdateView brings it
 * back in line with the path.
 */
using Tovix.Platform;
using Tovix3;
using static Tovix3.OperPath.Types;

namespace RuruzAdi;

/// <summary>Draws, edits and deletes the selected path.</summary>
public sealed class TovixPathView : ObjectView
{
    Toggle editTog = null!;

    static TovixPathView() => LegacyWindow.RegisterLow<TovixPathView>();

    static ArchivePath? SelectedPath => ArchiveCom.SelectedNode as ArchivePath;

    protected override void Init() => rect.Toolbar("路径",
        Operation("删除", OperType.Del),
        Relation,
        Position,
        Operation("加点", OperType.AddPoint),
        Operation("回退", OperType.Rollback),
        Operation("完成", OperType.AddFinish),
        row =>
        {
            editTog = row.Toggle("编辑");
            editTog.Changed += OnEditPathTogChange;
        });

    // The other buttons show and hide the points, too.
    protected override void UpdateView() => editTog.SetSilently(SelectedPath is { EditEnable: true, IsDrawing: false });

    static PanelTool Operation(string caption, OperType operation) => PanelTools.Button(caption, () =>
    {
        if (SelectedPath is { } path) Menu.Send(Method.OperPath, new OperPath { OperType = operation, Index = path.index });
    });

    static void OnEditPathTogChange(bool isOn) => SelectedPath?.EditEnable = isOn;
}
