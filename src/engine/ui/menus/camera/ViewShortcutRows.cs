using Tovix3;
using static Tovix3.UpdateBoxShow.Types;

namespace RuruzAdi;

/// <summary>
/// Two rows that move a camera: standard views, its view history, and framing. The camera menu and the assist tools each have them.
/// </summary>
sealed class ViewShortcutRows : Menu
{
    /// <param name="Name">The last part of the button's parameter, if that is not the label.</param>
    sealed record Shortcut(string Label, Action<ArchiveCamera> Move, string? Name = null);

    static readonly (string Label, Shortcut[] Shortcuts)[] groups =
    [
        ("快捷视图",
        [
            Turn("前视图", ShortcutViewType.FrontView),
            Turn("后视图", ShortcutViewType.BackView),
            Turn("顶视图", ShortcutViewType.TopView),
            Turn("左视图", ShortcutViewType.LeftView),
            Turn("右视图", ShortcutViewType.RightView),
        ]),
        ("历史视图",
        [
            new("上一角度", static camera => OperStackCom.Get.UndoCamera(camera.Object.Name)),
            new("下一角度", static camera => OperStackCom.Get.RedoCamera(camera.Object.Name)),
        ]),
        ("框显视图",
        [
            Frame("框显全部", ShowType.All),
            Frame("框显选定", ShowType.Select),
            Frame("框显脸部", ShowType.Face),
        ]),
    ];

    readonly int row;
    readonly ButtonParams[] groupRow;

    /// <param name="row">The row of the groups. Their shortcuts open in the next one.</param>
    /// <param name="prefix">Starts the parameter of every button.</param>
    public ViewShortcutRows(int row, ClickKey<string> key, string prefix, Func<ArchiveCamera?> camera)
    {
        this.row = row;
        groupRow = [.. groups.Select(group => Branch(group.Label).Posts(key, prefix + group.Label))];
        foreach (var (group, shortcuts) in groups)
        {
            string PathOf(Shortcut shortcut) => $"{prefix}{group}_{shortcut.Name ?? shortcut.Label}";
            ButtonParams[] ShortcutRow() => [.. shortcuts.Select(shortcut => Push(shortcut.Label).Posts(key, PathOf(shortcut)))];

            On(key, prefix + group, isOn => Bottom.Open(row + 1, isOn, ShortcutRow));
            foreach (var shortcut in shortcuts)
                On(key, PathOf(shortcut), _ =>
                {
                    if (camera() is { } target) shortcut.Move(target);
                });
        }
    }

    public void Open(bool isOn) => Bottom.Open(row, isOn, () => groupRow);

    static Shortcut Turn(string label, ShortcutViewType view) => new(
        label,
        camera => Send(Method.SetCameraShortcutViewType, new SetCameraShortcutViewType { TargetIndex = camera.cameraIndex, SType = view }),
        view.ToString());

    static Shortcut Frame(string label, ShowType what) =>
        new(label, camera => Send(Method.UpdateBoxShow, new UpdateBoxShow { CName = camera.Object.Name, SType = what }));
}
