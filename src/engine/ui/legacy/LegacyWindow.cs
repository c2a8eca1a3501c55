using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The window and the building blocks of the older views. Widths are in grid cells.</summary>
static class LegacyWindow
{
    /// <summary>The height of titles and list rows, which are lower than buttons.</summary>
    public const float LineHeight = 48;

    /// <summary>The upper left corner of the free area beside the toolbar, measured from the window's.</summary>
    public static readonly Vector2 BesideToolbar = new(2 * Grid.Step + 2 * Grid.Gap, -3 * Grid.Step);

    /// <summary>Registers the template of a view: a column that grows with its content, anchored at a point of the window.</summary>
    public static void Register<T>(Vector2 anchor, Vector2 offset) where T : BaseView, new() =>
        Templates.Add(BaseView.TemplateOf<T>(), root => root.AsWindow(anchor, offset).Add<T>());

    /// <summary>Registers a view in the middle of the window's right edge.</summary>
    public static void Register<T>() where T : BaseView, new() => Register<T>(new(1, 0.5f), new(-Grid.Gap, 0));

    /// <summary>Registers a view whose height changes. It hangs from the upper right, so that its upper controls stay in place.</summary>
    public static void RegisterHanging<T>() where T : BaseView, new() => Register<T>(Vector2.One, new(-Grid.Gap, -2 * Grid.Step));

    /// <summary>Registers a view whose popup lists rise above it: at the lower right, clear of the bottom bar.</summary>
    public static void RegisterLow<T>() where T : BaseView, new() => Register<T>(Vector2.UnitX, new(-Grid.Step, 2 * Grid.Step));

    /// <summary>Registers a view whose popup lists hang below it: at the upper right, with room for a list at its edge.</summary>
    public static void RegisterHigh<T>() where T : BaseView, new() => Register<T>(Vector2.One, new(-Grid.Step, -2 * Grid.Step));

    public static RectNode AsWindow(this RectNode node, Vector2 anchor, Vector2 offset)
    {
        node.AsPlate();
        node.AnchorMin = node.AnchorMax = node.Pivot = anchor;
        node.Anchored = offset;
        return node;
    }

    /// <summary>Adds a heading by which the window can be dragged.</summary>
    public static Label Title(this RectNode parent, string text, int cells, RectNode window)
    {
        var title = parent.Line(text, cells);
        title.HitTarget = true;
        title.Add<DragHandle>(handle => handle.Target = window);
        return title;
    }

    /// <summary>Adds a label of one line. Long texts shrink to fit.</summary>
    public static Label Line(this RectNode parent, string text, int cells, Align align = Align.Left)
    {
        var line = parent.New(text).Fix(Grid.Wide(cells), LineHeight);
        return line.New("text").Fill().AddLabel(text, align);
    }

    /// <summary>Adds a line with a caption and a switch at its end.</summary>
    public static Switch SwitchLine(this RectNode parent, string caption, int cells, bool isOn = false)
    {
        var row = parent.Row();
        row.Line(caption, cells - 1);
        return row.Switch(isOn).Slim();
    }

    /// <summary>Reduces a control to the height of a line.</summary>
    public static T Slim<T>(this T control) where T : IControl
    {
        // A text field is a child of its cell.
        var cell = control is TextInput ? (RectNode)control.Node.Parent! : control.Node;
        cell.Size = cell.Size with { Y = LineHeight };
        return control;
    }

    /// <summary>Adds a scrolling list that shows that many lines. Its rows are copies of the one that is built.</summary>
    public static RecyclingList List(this RectNode parent, int cells, int lines, Func<RectNode, RectNode> buildRow)
    {
        const float Spacing = 2 * PanelParts.RowGap;
        var viewport = parent.New("list").Fix(Grid.Wide(cells), lines * (LineHeight + Spacing) - Spacing);
        viewport.AddImage(Vector4.Zero, hitTarget: true);
        var content = viewport.New("content");
        content.AnchorMin = content.AnchorMax = content.Pivot = Vector2.UnitY;
        content.Size = new(viewport.Size.X, 0);
        var row = buildRow(content);
        row.Size = new(viewport.Size.X, LineHeight);
        var view = viewport.Add<ScrollView>(scroll =>
        {
            scroll.Viewport = viewport;
            scroll.Content = content;
        });
        return viewport.Add<RecyclingList>(list =>
        {
            list.View = view;
            list.Row = row;
            list.Spacing = Spacing;
        });
    }
}
