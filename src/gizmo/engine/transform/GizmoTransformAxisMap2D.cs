/*
 * Reads its direction from the mapped transform's screen rotation, so setting it turns that
 * transform.
 */
namespace Zarn;

public sealed class GizmoTransformAxisMap2D : GizmoTransformAxisMap
{
    Vector2 freeAxis = Vector2.UnitX;

    /// <summary>
    /// The free axis is kept while a transform is mapped and applies again after Unmap.
    /// </summary>
    public Vector2 Axis => Transform?.GetAxis2D(MappedAxisDesc) ?? freeAxis;

    public void SetAxis(Vector2 axis)
    {
        if (IsMapped) SetMappedAxis(axis);
        else SetFreeAxis(axis);
    }

    /// <summary>Turns the mapped transform until its axis points this way.</summary>
    public void SetMappedAxis(Vector2 axis) => Transform?.Rotate2D(QuaternionEx.FromToRotation2D(Axis, axis));

    public void SetFreeAxis(Vector2 axis) => freeAxis = axis.Normalized();
}
