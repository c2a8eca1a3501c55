namespace Zarn;

/// <summary>One shape of a handle, with its own switches.</summary>
public abstract class GizmoHandleShape<TShape>(TShape shape)
{
    public TShape Shape => shape;
    public bool IsVisible { get; set; } = true;
    public bool IsHoverable { get; set; } = true;
}

public sealed class GizmoHandleShape3D(Shape3D shape) : GizmoHandleShape<Shape3D>(shape);

public sealed class GizmoHandleShape2D(Shape2D shape) : GizmoHandleShape<Shape2D>(shape);
