using System.Numerics;
using Tovix.Platform;

/// <summary>Where the gizmo stands, and which way its axes point.</summary>
public struct AxisInfo
{
    public Vector3 pivot, xDirection, yDirection, zDirection;

    public void Set(Transform transform, Vector3 pivot, TransformSpace space)
    {
        this.pivot = pivot;
        if (space == TransformSpace.Local) (xDirection, yDirection, zDirection) = (transform.Right, transform.Up, transform.Forward);
        if (space == TransformSpace.Global) (xDirection, yDirection, zDirection) = (Vector3.UnitX, Vector3.UnitY, Vector3.UnitZ);
    }

    /// <summary>The world's zero for a handle that is no axis.</summary>
    public readonly Vector3 this[Axis axis] => axis switch { Axis.X => xDirection, Axis.Y => yDirection, Axis.Z => zDirection, _ => Vector3.Zero };

    public readonly Vector3 GetXAxisEnd(float length) => pivot + xDirection * length;
    public readonly Vector3 GetYAxisEnd(float length) => pivot + yDirection * length;
    public readonly Vector3 GetZAxisEnd(float length) => pivot + zDirection * length;
}
