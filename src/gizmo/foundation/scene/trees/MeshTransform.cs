namespace Zarn;

/// <summary>A snapshot of an object's world position, rotation and scale.</summary>
public sealed class MeshTransform(Vector3 position, Quaternion rotation, Vector3 scale)
{
    public MeshTransform(Transform transform) : this(transform.Position, transform.Rotation, transform.WorldScale) { }

    public Vector3 Position => position;
    public Quaternion Rotation => rotation;
    public Vector3 Scale => scale;

    internal Matrix4x4 LocalToWorld => Maths.Compose(position, rotation, scale);

    public Vector3 TransformPoint(Vector3 point) => Vector3.Transform(point * scale, rotation) + position;

    public Vector3 InverseTransformPoint(Vector3 point) => Vector3.Transform(point - position, Quaternion.Inverse(rotation)) / scale;

    /// <summary>Exact only if the scale is uniform or the box is rotated like the object, since a box cannot be sheared.</summary>
    public OBB InverseTransformOBB(OBB box) =>
        new(InverseTransformPoint(box.Center), Vector3.Abs(box.Size / scale), Quaternion.Inverse(rotation) * box.Rotation);
}
