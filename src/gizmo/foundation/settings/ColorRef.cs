namespace Zarn;

/// <summary>A colour that several owners can share.</summary>
public sealed class ColorRef(Vector4 color)
{
    public ColorRef() : this(Vector4.One) { }

    // Does not invalidate the overlays: override colours are also written while drawing.
    public Vector4 Value { get; set; } = color;
}
