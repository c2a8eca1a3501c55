/*
 * Reads its direction from the mapped transform's world rotation, so setting it turns that
 * transform. The turn is also given an axis perpendicular to the mapped one: Up for X, Right for Y
 * and Z.
 */
namespace Zarn;

public sealed class GizmoTransformAxisMap3D : GizmoTransformAxisMap
{
    Vector3 freeAxis = Vector3.UnitX;

    public Vector3 Axis => Transform?.GetAxis3D(MappedAxisDesc) ?? freeAxis;

    public void SetAxis(Vector3 axis)
    {
        if (IsMapped) SetMappedAxis(axis);
        else SetFreeAxis(axis);
    }

    /// <summary>Turns the mapped transform until its axis points this way.</summary>
    public void SetMappedAxis(Vector3 axis) =>
        Transform?.Rotate3D(QuaternionEx.FromToRotation3D(Axis, axis, MappedAxisIndex == 0 ? Transform.Up3D : Transform.Right3D));

    public void SetFreeAxis(Vector3 axis) => freeAxis = axis.Normalized();
}
