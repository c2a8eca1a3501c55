using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>One row of the outliner. Rows are reused for other nodes as the list scrolls.</summary>
public sealed class OverViewButton : Control, IPointerClick
{
    const float Indent = Grid.Cell / 2;
    const int MaxIndentedDepth = 3;   // Deeper rows would be too narrow for their names.
    const float TextInset = 16;
    const float ScrollBarRoom = 7;

    static readonly Vector4 hiddenTextColor = Look.White with { W = 0.4f };

    [Template] Label text = null!;
    /// <summary>The fold marker of groups and scene sets.</summary>
    [Template] Image circel = null!;

    int nodeIndex;

    /// <summary>The row's position in the list.</summary>
    public int index { get; set; }
    public bool isSelected { get; private set; }

    /// <summary>Adds the prototype of the rows. The button is a child, so that it can be indented.</summary>
    internal static RectNode AddPrototype(RectNode content)
    {
        var row = content.New("row").Fix(content.Size.X - ScrollBarRoom, Grid.Cell);
        var face = row.New("button").Fill();
        face.AddImage(ButtonDefines.unSelectAColor, Look.Corner, hitTarget: true);
        var label = face.New("text").Fill();
        label.InsetLow = new(TextInset, 0);
        label.InsetHigh = new(-TextInset, 0);
        face.Add<OverViewButton>(button =>
        {
            button.text = label.AddLabel(align: Align.Left);
            button.circel = Kit.Dot(face);
        });
        return row;
    }

    public static bool IsGroup(ArchiveBase node) => node.nodeType is NodeType.Scene or NodeType.Group;

    public static string LabelOf(string objectName) => Menu.NodeLabel(objectName) switch
    {
        var name when name.Contains("Constraint") => " 约束\n 节点",
        { Length: > 12 } name => "..." + name[^8..],
        var name => name,
    };

    public void Show(ArchiveBase node, int depth, bool isNodeSelected, bool isExtended)
    {
        nodeIndex = node.index;
        isSelected = isNodeSelected;
        Node.InsetLow = new(Math.Min(depth, MaxIndentedDepth) * Indent + PanelParts.RowGap, 0);
        Face!.Color = isSelected ? ButtonDefines.selectAColor : ButtonDefines.unSelectAColor;
        text.Text = LabelOf(node.Object.Name);
        text.Color = node.Object.ActiveInScene ? ButtonDefines.enableTextColor : hiddenTextColor;
        circel.Object.Active = IsGroup(node);
        circel.Color = isExtended ? ButtonDefines.enableTextColor : ButtonDefines.storageColor;
    }

    public override void DropListeners() { }

    void IPointerClick.PointerClick(PointerEvent e) => EventManager.Post(UIEvent.ON_OVER_VIEW_CHILD_CLICK, nodeIndex);
}
