using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Building blocks of the panel templates. Positions are canvas units from the parent's lower left corner.</summary>
static class PanelParts
{
    /// <summary>The gap between the rows of a list and between their cells, which is tighter than that between buttons.</summary>
    public const float RowGap = 2.71f;

    public static RectNode Place(this RectNode node, float x, float y, float width, float height)
    {
        node.Fix(width, height).Anchored = new(x, y);
        return node;
    }

    /// <summary>Adds a label to the node itself. Long texts shrink to fit.</summary>
    public static Label AddLabel(this RectNode node, string text = "", Align align = Align.Middle) => node.Add<Label>(label =>
    {
        label.Text = text;
        label.Align = align;
        label.BestFit = (ButtonDefines.fontSize18, ButtonDefines.fontSize24);
    });

    /// <summary>Adds a scrolling area that fills a panel beside its left column and below its top row.</summary>
    public static ScrollView AddList(this RectNode panel)
    {
        var viewport = panel.New("list").Place(Grid.Gap + Grid.Step, Grid.Gap, panel.Size.X - Grid.Step - 2 * Grid.Gap, Grid.Wide(9));
        viewport.AddImage(Vector4.Zero, hitTarget: true);
        var content = viewport.New("content");
        content.AnchorMin = content.AnchorMax = content.Pivot = Vector2.UnitY;
        content.Size = new(viewport.Size.X, 0);
        return viewport.Add<ScrollView>(scroll =>
        {
            scroll.Viewport = viewport;
            scroll.Content = content;
        });
    }

    /// <summary>Turns the node into the frame of a list, which scrolls if the frame is made smaller than its content.</summary>
    public static ScrollView AsListFrame(this RectNode frame, Vector4 color, bool isColumn = true)
    {
        frame.AddImage(color, Look.PlateCorner, hitTarget: true);
        var content = frame.New("content").AsPlate(isColumn);
        content.Get<Image>()!.Enabled = false;
        return frame.Add<ScrollView>(scroll =>
        {
            scroll.Viewport = frame;
            scroll.Content = content;
        });
    }

    /// <summary>Adds a hidden row of buttons that covers the list, beside the button of the left column with that index.</summary>
    public static SceneObject AddSideRow(this RectNode panel, int buttonIndex, ButtonParams[] buttons)
    {
        var row = panel.New("sideRow");
        row.Place(Grid.Step, buttonIndex * Grid.Step, Grid.Wide(buttons.Length) + 2 * Grid.Gap, Grid.Cell + 2 * Grid.Gap);
        row.AddImage(Look.Black, Look.PlateCorner, hitTarget: true);
        ButtonStrip.Top(row).Show(buttons);
        row.Object.Active = false;
        return row.Object;
    }

    /// <summary>Adds a title at the upper left of a panel that has no top row, and a close button at the upper right.</summary>
    public static void AddTitleBar(this RectNode panel, string title, Action close)
    {
        var corner = panel.Size - new Vector2(Grid.Step);
        panel.New("title").Place(2 * Grid.Gap, corner.Y, corner.X - 3 * Grid.Gap, Grid.Cell).AddLabel(title, Align.Left);
        panel.AddCloseButton(close).Anchored = corner;
    }

    public static RectNode AddCloseButton(this RectNode parent, Action close)
    {
        var button = parent.Button("关闭");
        button.Face!.Color = ButtonDefines.enableColor;
        button.Clicked += close;
        return button.Node;
    }
}
