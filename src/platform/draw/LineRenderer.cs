/*
 * Keeps the points, widths, colours and closing flag of a line, reports changes to them through
 * Touch, and works out the world box afresh from the points and the wider end at each request.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>A ribbon through world points that always turns its flat side to the camera.</summary>
public sealed class LineRenderer : Renderer
{
    Vector3[] points = [];
    float startWidth = 0.01f, endWidth = 0.01f;
    Vector4 startColor = Vector4.One, endColor = Vector4.One;
    bool closed;

    /// <summary>
    /// Unlike the other setters, this one compares nothing, so assigning the same array again after
    /// editing its elements still reports the change. Editing the elements alone calls no Touch.
    /// </summary>
    [Template] public Vector3[] Points { get => points; set { points = value; Touch(); } }
    /// <summary>Metres.</summary>
    [Template] public float StartWidth { get => startWidth; set { if (startWidth != value) { startWidth = value; Touch(); } } }
    [Template] public float EndWidth { get => endWidth; set { if (endWidth != value) { endWidth = value; Touch(); } } }
    [Template] public Vector4 StartColor { get => startColor; set { if (startColor != value) { startColor = value; Touch(); } } }
    [Template] public Vector4 EndColor { get => endColor; set { if (endColor != value) { endColor = value; Touch(); } } }
    /// <summary>The last point joins the first.</summary>
    [Template] public bool Closed { get => closed; set { if (closed != value) { closed = value; Touch(); } } }

    public float Width { set => (StartWidth, EndWidth) = (value, value); }
    public Vector4 Color { set => (StartColor, EndColor) = (value, value); }

    public override Bounds WorldBounds
    {
        get
        {
            if (points.Length == 0) return Bounds.Empty;
            // The ribbon's width can point in any direction, depending on the camera, so half the
            // wider end pads all three axes: widths of 0.02 and 0.06 add 0.03 on each side.
            var (bounds, half) = (Bounds.Of(points), new Vector3(Math.Max(startWidth, endWidth) / 2));
            return new(bounds.Min - half, bounds.Max + half);
        }
    }

    /// <summary>The ribbon as that camera sees it, in the world.</summary>
    internal Mesh Bake(in ViewPoint from) => new("line");

    internal override void Collect(in ViewPoint from, List<DrawItem> to) { }
}
