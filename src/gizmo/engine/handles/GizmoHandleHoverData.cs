/*
 * Carries the result of a hover test from a handle to its listeners and callers. The constructor
 * used decides the dimension, and with it the meaning of the hover point, so check HandleDimension
 * before reading the point.
 */
namespace Zarn;

/// <summary>Where a ray meets a handle.</summary>
public readonly struct GizmoHandleHoverData
{
    /// <summary>
    /// Turns the distance along the ray into a world point and keeps both.
    /// </summary>
    public GizmoHandleHoverData(Ray hoverRay, IGizmoHandle handle, float hoverEnter3D)
        : this(hoverRay, handle, GizmoDimension.Dim3D, hoverRay.At(hoverEnter3D)) => HoverEnter3D = hoverEnter3D;

    public GizmoHandleHoverData(Ray hoverRay, IGizmoHandle handle, Vector2 screenPoint)
        : this(hoverRay, handle, GizmoDimension.Dim2D, screenPoint.ToVector3()) { }

    GizmoHandleHoverData(Ray hoverRay, IGizmoHandle handle, GizmoDimension dimension, Vector3 point)
    {
        HoverRay = hoverRay;
        Handle = handle;
        HandleDimension = dimension;
        HoverPoint = point;
    }

    public IGizmoHandle Handle { get; }
    public int HandleId => Handle.Id;
    public Gizmo Gizmo => Handle.Gizmo;
    public GizmoDimension HandleDimension { get; }
    public Ray HoverRay { get; }

    /// <summary>A world point, or a pixel for a screen shape.</summary>
    public Vector3 HoverPoint { get; }
    /// <summary>
    /// Stays 0 for a screen shape, which has no distance along the ray.
    /// </summary>
    public float HoverEnter3D { get; }
}
