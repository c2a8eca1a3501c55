using System.Numerics;

namespace Tovix.Platform;

/// <summary>Where children stand across the direction of their stack.</summary>
public enum StackAlign { Start, Middle, End }

/// <summary>
/// Places the active children in a row, from the left, or in a column, from the top, by their edges whatever their pivots.
/// </summary>
public sealed class Stack : Component
{
    [Template] public bool Column { get; set => Write(ref field, value); }
    /// <summary>Units between children.</summary>
    [Template] public float Spacing { get; set => Write(ref field, value); }
    /// <summary>Units left free at all four edges.</summary>
    [Template] public float Padding { get; set => Write(ref field, value); }
    /// <summary>Across the stack: left or bottom, middle, right or top.</summary>
    [Template] public StackAlign Align { get; set => Write(ref field, value); }
    /// <summary>From the right, or from the bottom.</summary>
    [Template] public bool Reverse { get; set => Write(ref field, value); }
    /// <summary>Takes its own size from the children.</summary>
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
        // Columns run down, so their start is the upper edge.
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
        var (along, across, count) = (0f, 0f, 0);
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
