using System.Numerics;

namespace Tovix.Platform;

/// <summary>The alignment of children on a stack's cross axis.</summary>
public enum StackAlign { Start, Middle, End }

/// <summary>
/// Arranges the active children in a row (left to right) or a column (top to bottom). Their pivots do not affect the result.
/// </summary>
public sealed class Stack : Component
{
    [Template] public bool Column { get; set => Write(ref field, value); }
    /// <summary>The gap between children, in canvas units.</summary>
    [Template] public float Spacing { get; set => Write(ref field, value); }
    /// <summary>The margin inside all four edges, in canvas units.</summary>
    [Template] public float Padding { get; set => Write(ref field, value); }
    /// <summary>Cross-axis alignment. Start is left or bottom; End is right or top.</summary>
    [Template] public StackAlign Align { get; set => Write(ref field, value); }
    /// <summary>Arranges from right to left, or from bottom to top.</summary>
    [Template] public bool Reverse { get; set => Write(ref field, value); }
    /// <summary>Sizes the node to fit its children.</summary>
    [Template] public bool FitContent { get; set => Write(ref field, value); }

    internal bool Marked { get; set; }

    void Write<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        Layout.Mark(this);
    }

    protected override void TurnedOn()
    {
        ((RectNode)Transform).Stack = this;
        Layout.Mark(this);
    }

    protected override void TurnedOff() => ((RectNode)Transform).Stack = null;

    internal void Place()
    {
        var node = (RectNode)Transform;
        if (FitContent) node.Size = ContentSize(node);
        var box = node.Box;
        // Columns run downward, so they start at the top edge.
        var fromLow = Column == Reverse;
        var at = fromLow ? Along(box.Min) + Padding : Along(box.Max) - Padding;
        foreach (var child in node.Children)
        {
            if (child is not RectNode item || !item.Object.ActiveInScene) continue;
            var size = SizeOf(item);
            var low = fromLow ? at : at - Along(size);
            at += fromLow ? Along(size) + Spacing : -Along(size) - Spacing;
            var across = Across(box.Min) + Padding + (Across(box.Size) - 2 * Padding - Across(size)) * (int)Align / 2;
            var corner = Column ? new Vector2(across, low) : new Vector2(low, across);
            item.LocalPosition = new(corner - item.Box.Min * Scale(item), item.LocalPosition.Z);
        }
    }

    Vector2 ContentSize(RectNode node)
    {
        var along = 0f;
        var across = 0f;
        var count = 0;
        foreach (var child in node.Children)
        {
            if (child is not RectNode item || !item.Object.ActiveInScene) continue;
            var size = SizeOf(item);
            along += Along(size);
            across = Math.Max(across, Across(size));
            count++;
        }
        along += Math.Max(0, count - 1) * Spacing + 2 * Padding;
        across += 2 * Padding;
        return Column ? new(across, along) : new(along, across);
    }

    float Along(Vector2 v) => Column ? v.Y : v.X;
    float Across(Vector2 v) => Column ? v.X : v.Y;
    static Vector2 Scale(RectNode item) => new(item.LocalScale.X, item.LocalScale.Y);
    static Vector2 SizeOf(RectNode item) => item.Size * Scale(item);
}
