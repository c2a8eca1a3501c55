using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The menus for creating and ordering a page's layers. A choice is only logged.</summary>
public sealed class Layer2DPanel : BaseSimpleView
{
    static readonly (string Caption, string[] Entries)[] Menus =
    [
        ("新建图层", ["3D图层"]),
        ("显示排序", ["2D图层", "2D图层", "3D图层", "2D图层", "3D图层", "2D图层", "背景"]),
        ("逻辑排序", ["合并顶层", "3D图层", "合并底层", "背景"]),
    ];

    static Layer2DPanel() => LegacyWindow.Register<Layer2DPanel>(Vector2.One, new(-Grid.Step, -3 * Grid.Step));

    protected override void Init()
    {
        rect.Title("图层", Menus.Length, rect);
        var row = rect.Row();
        foreach (var (caption, entries) in Menus)
        {
            var button = row.Button(caption);
            button.Clicked += () => OpenMenu(button.Node, caption, entries);
        }
    }

    static void OpenMenu(RectNode button, string caption, string[] entries)
    {
        LogTools.Log(caption);
        VerticalLayoutView.SetShow(TovixUtils.GetRectWordPos(button), isPivotUp: true)
            .SetStrArr(entries)
            .SetAction(index => LogTools.Log(entries[index]));
    }

    protected override void TurnedOff() => VerticalLayoutView.SetHide();
}
