/*
 * Moves, scales, turns and aligns scene transforms in place, and derives axes, planes and point
 * positions from them. The pivot methods update the position along with the scale or rotation so
 * that the pivot keeps its place relative to the object. Align changes only the rotation and
 * leaves the position alone.
 */
namespace Zarn;

public static class TransformEx
{
    public static void TransformPoints(this Transform transform, IList<Vector3> points)
    {
        for (var i = 0; i < points.Count; i++) points[i] = transform.ToWorld(points[i]);
    }

    public static List<Transform> GetWorldObjectTransformCollection(IEnumerable<SceneObject> objects) =>
        [.. objects.Select(item => item.Transform)];

    /// <summary>The transforms that have no ancestor in the set.</summary>
    public static List<Transform> FilterParentsOnly(IEnumerable<Transform>? transforms)
    {
        // Copied once, because the filter below scans the whole set again for each transform.
        List<Transform> all = [.. transforms ?? []];
        return all.FindAll(transform => !all.Exists(other => other != transform && transform.IsWithin(other)));
    }

    public static void SetWorldScale(this Transform transform, Vector3 worldScale) => transform.WorldScale = worldScale;

    /// <summary>Scales along the transform's own axes.</summary>
    public static void ScaleFromPivot(this Transform transform, Vector3 scaleFactor, Vector3 pivot)
    {
        // The offset is taken into the transform's own axes, where the factor applies per
        // component. Without rotation, position (3, 0, 0), pivot (1, 0, 0) and factor 2 give
        // offset 2, then 4, and a new position of (5, 0, 0).
        var offset = (transform.Position - pivot).Rotated(transform.Rotation.Inverse());
        transform.WorldScale *= scaleFactor;
        transform.Position = pivot + (offset * scaleFactor).Rotated(transform.Rotation);
    }

    public static void RotateAroundPivot(this Transform transform, Quaternion rotation, Vector3 pivot)
    {
        // Multiplying from the left applies the new rotation in world space, after the existing
        // one. Normalizing keeps rounding errors from building up over repeated turns.
        transform.Rotation = Quaternion.Normalize(rotation * transform.Rotation);
        transform.Position = pivot + (transform.Position - pivot).Rotated(rotation);
    }

    public static Vector3 GetLocalAxis(this Transform transform, AxisDescriptor axisDesc) =>
        AxisHelper.GetWorldAxis((Axis)axisDesc.Index, axisDesc.Sign).Rotated(transform.Rotation);

    /// <summary>
    /// The normal is first axis × second axis, so swapping the two descriptors flips the plane.
    /// </summary>
    public static Plane GetLocalPlane(this Transform transform, PlaneDescriptor planeDesc) => PlaneEx.FromNormalAndPoint(
        Vector3.Cross(transform.GetLocalAxis(planeDesc.FirstAxisDescriptor), transform.GetLocalAxis(planeDesc.SecondAxisDescriptor)),
        transform.Position);

    /// <summary>Turns one of the transform's axes onto a direction, and returns the world rotation that was applied.</summary>
    public static Quaternion Align(this Transform transform, Vector3 normAlignVector, TransformAxis alignmentAxis)
    {
        // The enum value packs both parts: 3 gives axis 1 and sign 1. Reordering the members of
        // any of these enums breaks this.
        var axis = (Axis)((int)alignmentAxis / 2);
        var sign = (AxisSign)((int)alignmentAxis % 2);
        var current = AxisHelper.GetWorldAxis(axis, sign).Rotated(transform.Rotation);
        // Opposite directions leave the turning axis open, so one perpendicular to the aligned
        // axis is supplied. Up cannot serve for Y itself.
        var halfTurnAxis = sign.Factor() * (axis == Axis.Y ? transform.Right : transform.Up);
        var rotation = QuaternionEx.FromToRotation3D(current, normAlignVector, halfTurnAxis);
        if (!rotation.IsIdentity) transform.Rotation = Quaternion.Normalize(rotation * transform.Rotation);
        return rotation;
    }
}
