/*
 * Builds three list buttons from fixed captions through LogList. Opening a list logs its caption,
 * and choosing an entry logs the entry.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The menus for creating and ordering a page's layers. A choice is only logged.</summary>
public sealed class Layer2DPanel : PopupPanel
{
    static Layer2DPanel() => LegacyWindow.Register<Layer2DPanel>(Vector2.One, new(-Grid.Step, -3 * Grid.Step));

    protected override void Init() => rect.Toolbar("图层",
        LogList("新建图层", "3D图层"),
        LogList("显示排序", "2D图层", "2D图层", "3D图层", "2D图层", "3D图层", "2D图层", "背景"),
        LogList("逻辑排序", "合并顶层", "3D图层", "合并底层", "背景"));

    /// <summary>
    /// Entries carry no identity beyond their text, so the repeated layer names in the display
    /// order log the same line.
    /// </summary>
    static PanelTool LogList(string caption, params string[] entries) => PanelTools.ListButton(caption, () =>
    {
        LogTools.Log(caption);
        return entries.Select(static entry => new ListChoice(entry, () => LogTools.Log(entry)));
    }, isBelow: true);
}
