using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// A handle in somebody's hand: tells how far the pointer has brought it since. All is measured from the place where it was
/// taken and not from frame to frame, so what was held back by a limit is under the pointer again when that comes back.
/// </summary>
sealed class SublineGrip
{
    const float EndOn = 0.12f;      // sine between axis and view: closer to it, a pixel would be worth metres
    const float FaceOn = 0.35f;     // cosine: flatter rings are turned along their front instead of round their middle

    readonly Axis handle;
    readonly Vector3 pivot, axis, toEye, planeNormal, along;
    readonly bool isRound;
    readonly float radius;
    readonly Vector3 taken;
    Vector3 last;
    Quaternion rolled = Quaternion.Identity;

    /// <param name="axis">Of the handle; zero for those that have none.</param>
    /// <param name="radius">Of the rings, in metres.</param>
    public SublineGrip(Camera camera, Vector2 pixel, Axis handle, Vector3 pivot, Vector3 axis, float radius, bool isTurn)
    {
        (this.handle, this.pivot, this.radius) = (handle, pivot, radius);
        var forward = camera.Transform.Forward;
        toEye = camera.Orthographic || handle == Axis.Any ? -forward : Maths.Normal(camera.Transform.Position - pivot);
        this.axis = handle == Axis.Cut ? toEye : axis;
        var across = toEye - this.axis * Vector3.Dot(this.axis, toEye);
        along = Maths.Normal(this.axis - toEye * Vector3.Dot(this.axis, toEye));
        planeNormal = toEye;
        if (isTurn && handle != Axis.Any)
        {
            isRound = Math.Abs(Vector3.Dot(this.axis, toEye)) > FaceOn;
            if (isRound) planeNormal = this.axis;
            along = Maths.Normal(Vector3.Cross(this.axis, toEye));
        }
        else if (handle != Axis.Any && across.Length() > EndOn) (planeNormal, along) = (Maths.Normal(across), this.axis);
        last = pivot;
        taken = last = PointAt(camera, pixel);
    }

    /// <summary>Where the pointer is, on the plane in which the handle is moved. Beyond the horizon it stays where it was last.</summary>
    public Vector3 PointAt(Camera camera, Vector2 pixel)
    {
        var ray = camera.RayAt(pixel);
        return ray.ToPlane(pivot, planeNormal) is { } distance && distance < camera.Far ? ray.At(distance) : last;
    }

    /// <summary>How far the handle went.</summary>
    public Vector3 Moved(Vector3 point) => handle switch
    {
        Axis.Any => point - taken,
        Axis.Cut => Vector3.Zero,
        _ => axis * Vector3.Dot(point - taken, along),
    };

    /// <summary>Away from the pivot; for the middle handle to the right of the view.</summary>
    public float Pulled(Vector3 point, Vector3 right) => Vector3.Dot(point - taken, handle == Axis.Any ? right : along);

    public Quaternion Turned(Vector3 point)
    {
        if (handle == Axis.Any)
        {
            // A ball under the hand.
            var way = point - last;
            last = point;
            return rolled = Quaternion.Normalize(Maths.AngleAxis(way.Length() / radius * Maths.Degrees, Vector3.Cross(toEye, way)) * rolled);
        }
        if (!isRound) return Maths.AngleAxis(Vector3.Dot(point - taken, along) / radius * Maths.Degrees, axis);
        var (from, to) = (taken - pivot, point - pivot);
        return Maths.AngleAxis(MathF.Atan2(Vector3.Dot(Vector3.Cross(from, to), axis), Vector3.Dot(from, to)) * Maths.Degrees, axis);
    }
}
