namespace Zarn;

/// <summary>A scene transform's world pose, for noticing that it has moved.</summary>
public sealed class WorldTransformSnapshot
{
    public Vector3 WorldPosition { get; private set; }
    public Quaternion WorldRotation { get; private set; }
    public Vector3 WorldScale { get; private set; }

    public void Snaphot(Transform? transform)
    {
        if (transform == null) return;
        WorldPosition = transform.Position;
        WorldRotation = transform.Rotation;
        WorldScale = transform.WorldScale;
    }

    public bool SameAs(Transform transform) =>
        IsSame(transform.Position, WorldPosition) && IsSame(transform.Rotation, WorldRotation) && IsSame(transform.WorldScale, WorldScale);

    internal static bool IsSame(Vector3 a, Vector3 b) => Vector3.DistanceSquared(a, b) < 1e-10f;
    internal static bool IsSame(Quaternion a, Quaternion b) => Quaternion.Dot(a, b) > 0.999999f;
}
