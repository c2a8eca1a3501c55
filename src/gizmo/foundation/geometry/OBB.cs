/*
 * Models a box by center, full size and rotation, and leaves corner, closest point and overlap
 * queries to BoxMath. The constructors that take measurements mark the box valid, while default
 * gives an invalid one. Encapsulate and GetPointFaceNormal move points into a RigidFrame at the
 * box's center, where the box is axis-aligned around the origin, and turn the result back into
 * world space.
 */
namespace Zarn;

/// <summary>An oriented box. <see cref="Size"/> holds the full edge lengths along the box's own axes.</summary>
public struct OBB
{
    public OBB(Vector3 center, Vector3 size, Quaternion rotation)
    {
        Center = center;
        Size = size;
        Rotation = rotation;
        IsValid = true;
    }

    public OBB(Vector3 center, Vector3 size) : this(center, size, Quaternion.Identity) { }
    public OBB(Vector3 center, Quaternion rotation) : this(center, Vector3.Zero, rotation) { }
    public OBB(Quaternion rotation) : this(Vector3.Zero, Vector3.Zero, rotation) { }
    public OBB(Bounds bounds, Quaternion rotation) : this(bounds.Center, bounds.Size, rotation) { }
    public OBB(AABB aabb) : this(aabb.Center, aabb.Size) { }
    public OBB(AABB aabb, Quaternion rotation) : this(aabb.Center, aabb.Size, rotation) { }
    /// <summary>
    /// Copies the validity flag too, so a copy of an invalid box is invalid.
    /// </summary>
    public OBB(OBB copy) => this = copy;

    /// <summary>The world box of an object. A mirrored object has a positive size too.</summary>
    public OBB(AABB modelSpaceAABB, Transform worldTransform) : this(worldTransform.ToWorld(modelSpaceAABB.Center),
        modelSpaceAABB.Size * Vector3.Abs(worldTransform.WorldScale), worldTransform.Rotation)
    { }

    /// <summary>
    /// Has no setter, so filling in the other properties of a default box leaves it invalid.
    /// </summary>
    public bool IsValid { get; }
    public Vector3 Center { get; set; }
    public Vector3 Size { get; set; }
    public Quaternion Rotation { get; set; }
    public readonly Vector3 Extents => Size / 2;
    public readonly Matrix4x4 RotationMatrix => Matrix4x4.CreateFromQuaternion(Rotation);
    internal readonly Matrix4x4 BoxToWorld => Maths.Compose(Center, Rotation, Vector3.One);
    /// <summary>
    /// Undoes BoxToWorld: first the translation, then the rotation. The transpose inverts the
    /// rotation matrix as long as the quaternion has unit length.
    /// </summary>
    internal readonly Matrix4x4 WorldToBox => Matrix4x4.CreateTranslation(-Center) * Matrix4x4.Transpose(RotationMatrix);
    public readonly Vector3 Right => Rotation.Right;
    public readonly Vector3 Up => Rotation.Up;
    public readonly Vector3 Look => Rotation.Look;

    public static OBB GetInvalid() => default;

    public void Inflate(float amount) => Size += new Vector3(amount);

    public readonly Matrix4x4 GetUnitBoxTransform() => IsValid ? Maths.Compose(Center, Rotation, Size) : Matrix4x4.Identity;
    public readonly List<Vector3> GetCornerPoints() => BoxMath.CalcBoxCornerPoints(Center, Size, Rotation);
    public readonly List<Vector3> GetCenterAndCornerPoints() => [.. GetCornerPoints(), Center];
    public readonly Vector3 GetClosestPoint(Vector3 point) => BoxMath.CalcBoxPtClosestToPt(point, Center, Size, Rotation);
    public readonly bool IntersectsSphere(Sphere sphere) => sphere.ContainsPoint(GetClosestPoint(sphere.Center));

    public readonly bool IntersectsOBB(OBB otherOBB) =>
        BoxMath.BoxIntersectsBox(Center, Size, Rotation, otherOBB.Center, otherOBB.Size, otherOBB.Rotation);

    /// <summary>Grows the box, without turning it, until it holds the other one.</summary>
    public void Encapsulate(OBB otherOBB)
    {
        var frame = new RigidFrame(Center, Rotation);
        var local = new AABB(Vector3.Zero, Size);
        Span<Vector3> corners = stackalloc Vector3[8];
        BoxMath.CalcBoxCornerPoints(otherOBB.Center, otherOBB.Size, otherOBB.Rotation, corners);
        // All eight corners count, because the other box may be turned relative to this one. With
        // size 2 and a corner at local x = 3, the x range grows from -1..1 to -1..3, which gives
        // center 1 and size 4.
        foreach (var corner in corners) local.Encapsulate(frame.ToLocal(corner));
        Center = frame.ToWorld(local.Center);
        Size = local.Size;
    }

    /// <summary>The outward normal of the face whose plane is nearest to the point. On an edge, right comes before up and look.</summary>
    public readonly Vector3 GetPointFaceNormal(Vector3 pointOnFace)
    {
        var local = new RigidFrame(Center, Rotation).ToLocal(pointOnFace);
        // Distances to the nearer face plane on each axis: extents (1, 2, 3) and a local point
        // (0.9, 0, 0) give (0.1, 2, 3), so the right axis wins.
        var gaps = Vector3.Abs(Vector3.Abs(local) - Extents);
        var nearest = gaps.Y < gaps.X ? 1 : 0;
        if (gaps.Z < gaps[nearest]) nearest = 2;
        // The sign of the local coordinate picks one of the two opposite faces; 0 counts as
        // positive.
        return Maths.Normal(Rotation.GetAxis(nearest)) * (local[nearest] >= 0 ? 1 : -1);
    }
}
