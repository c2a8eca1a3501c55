/*
 * Shows two toggles in one group, whose handlers put up a tip when switched on.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The archive buttons of a page. Each only shows its name as a tip.</summary>
public sealed class PagePanel : BaseSimpleView
{
    static PagePanel() => LegacyWindow.Register<PagePanel>(Vector2.One, new(-5 * Grid.Step, -3 * Grid.Step));

    protected override void Init()
    {
        rect.Title("页面", cells: 2, rect);
        var row = rect.Row();
        var group = row.Add<ToggleGroup>();
        row.Toggle("作品存档", group).Changed += OnArchiveWorksBtnClick;
        row.Toggle("3D存档", group).Changed += OnArchive3DBtnClick;
    }

    public static void OnArchiveWorksBtnClick(bool isOn)
    {
        // Choosing one toggle of the group can switch the other off, which also raises Changed;
        // without this check that would show a second tip.
        if (isOn) EventManager.Tips("作品存档");
    }

    public static void OnArchive3DBtnClick(bool isOn)
    {
        if (isOn) EventManager.Tips("3D存档");
    }
}
