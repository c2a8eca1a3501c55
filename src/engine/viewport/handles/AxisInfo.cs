/*
 * Takes a snapshot of a gizmo frame in Set, from which the indexer and the axis-end methods then
 * read; later movement of the transform shows only after another Set.
 */
using System.Numerics;
using Tovix.Platform;

/// <summary>The gizmo's pivot and axis directions, in world space.</summary>
public struct AxisInfo
{
    public Vector3 pivot;
    public Vector3 xDirection;
    public Vector3 yDirection;
    public Vector3 zDirection;

    /// <summary>
    /// The pivot comes from the caller and need not be the transform's position; in Global space
    /// the transform is not read at all.
    /// </summary>
    public void Set(Transform transform, Vector3 pivot, TransformSpace space)
    {
        this.pivot = pivot;
        if (space == TransformSpace.Local)
        {
            xDirection = transform.Right;
            yDirection = transform.Up;
            zDirection = transform.Forward;
        }
        if (space == TransformSpace.Global)
        {
            xDirection = Vector3.UnitX;
            yDirection = Vector3.UnitY;
            zDirection = Vector3.UnitZ;
        }
    }

    /// <summary>The direction of an axis handle, or the zero vector for other handles.</summary>
    public readonly Vector3 this[Axis axis] => axis switch
    {
        Axis.X => xDirection,
        Axis.Y => yDirection,
        Axis.Z => zDirection,
        _ => Vector3.Zero,
    };

    /// <summary>
    /// With global axes, pivot (1, 2, 3) and length 2 give (3, 2, 3); a negative length lands on
    /// the opposite side.
    /// </summary>
    public readonly Vector3 GetXAxisEnd(float length) => pivot + xDirection * length;
    public readonly Vector3 GetYAxisEnd(float length) => pivot + yDirection * length;
    public readonly Vector3 GetZAxisEnd(float length) => pivot + zDirection * length;
}
