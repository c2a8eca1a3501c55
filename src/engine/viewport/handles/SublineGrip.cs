using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Converts pointer movement on one gizmo handle into a translation, rotation or scale. Movement is measured from the start of the drag,
/// not from the previous frame, so a target that was stopped by a limit is under the pointer again when the pointer returns.
/// </summary>
sealed class SublineGrip
{
    const float MinAxisSine = 0.12f;   // sine of the axis-to-view angle below which a pixel would move the target by metres
    const float MinRingCosine = 0.35f;   // cosine below which a ring is nearly edge-on and is dragged along its tangent

    readonly Axis handle;
    readonly Vector3 pivot;
    readonly Vector3 axis;
    readonly Vector3 toCamera;
    readonly Vector3 planeNormal;
    readonly Vector3 dragDirection;
    readonly bool isRingFacingCamera;
    readonly float radius;
    readonly Vector3 startPoint;
    Vector3 lastPoint;
    Quaternion trackballRotation = Quaternion.Identity;

    /// <param name="axis">The handle's direction. For the centre handle: zero, or a direction within the drag plane.</param>
    /// <param name="radius">The radius of the rings, in metres.</param>
    public SublineGrip(Camera camera, Vector2 pixel, Axis handle, Vector3 pivot, Vector3 axis, float radius, bool isRotation)
    {
        this.handle = handle;
        this.pivot = pivot;
        this.radius = radius;
        var forward = camera.Transform.Forward;
        toCamera = camera.Orthographic || handle == Axis.Any ? -forward : Maths.Normal(camera.Transform.Position - pivot);
        this.axis = handle == Axis.Cut ? toCamera : axis;
        var across = toCamera - this.axis * Vector3.Dot(this.axis, toCamera);
        dragDirection = Maths.Normal(this.axis - toCamera * Vector3.Dot(this.axis, toCamera));
        planeNormal = toCamera;
        if (isRotation && handle != Axis.Any)
        {
            isRingFacingCamera = Math.Abs(Vector3.Dot(this.axis, toCamera)) > MinRingCosine;
            if (isRingFacingCamera) planeNormal = this.axis;
            dragDirection = Maths.Normal(Vector3.Cross(this.axis, toCamera));
        }
        else if (across.Length() > MinAxisSine)
        {
            planeNormal = Maths.Normal(across);
            dragDirection = this.axis;
        }
        lastPoint = pivot;
        startPoint = lastPoint = PointAt(camera, pixel);
    }

    /// <summary>The pointer's position on the drag plane. Beyond the horizon the last known point is returned.</summary>
    public Vector3 PointAt(Camera camera, Vector2 pixel)
    {
        var ray = camera.RayAt(pixel);
        return ray.ToPlane(pivot, planeNormal) is { } distance && distance < camera.Far ? ray.At(distance) : lastPoint;
    }

    /// <summary>The translation since the start of the drag.</summary>
    public Vector3 Translation(Vector3 point) => handle switch
    {
        Axis.Any => point - startPoint,
        Axis.Cut => Vector3.Zero,
        _ => axis * Vector3.Dot(point - startPoint, dragDirection),
    };

    /// <summary>The distance dragged away from the pivot or, for the centre handle, toward the right of the view.</summary>
    public float ScaleDistance(Vector3 point, Vector3 right) => Vector3.Dot(point - startPoint, handle == Axis.Any ? right : dragDirection);

    public Quaternion Rotation(Vector3 point)
    {
        if (handle == Axis.Any)
        {
            // Trackball rotation.
            var delta = point - lastPoint;
            lastPoint = point;
            var step = Maths.AngleAxis(delta.Length() / radius * Maths.Degrees, Vector3.Cross(toCamera, delta));
            trackballRotation = Quaternion.Normalize(step * trackballRotation);
            return trackballRotation;
        }
        if (!isRingFacingCamera) return Maths.AngleAxis(Vector3.Dot(point - startPoint, dragDirection) / radius * Maths.Degrees, axis);
        var from = startPoint - pivot;
        var to = point - pivot;
        return Maths.AngleAxis(MathF.Atan2(Vector3.Dot(Vector3.Cross(from, to), axis), Vector3.Dot(from, to)) * Maths.Degrees, axis);
    }
}
