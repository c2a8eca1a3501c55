namespace Zarn;

/// <summary>A shape with a rotation of its own, drawn as a unit mesh or as rings.</summary>
public abstract class PlacedShape3D : Shape3D
{
    static readonly Quaternion UprightToLevel = Maths.AngleAxis(90, Vector3.UnitX);
    static readonly Dictionary<int, Mesh> CoarseRings = [];

    public static Vector3 ModelRight => Vector3.UnitX;
    public static Vector3 ModelUp => Vector3.UnitY;
    public static Vector3 ModelLook => Vector3.UnitZ;

    public virtual Quaternion Rotation { get; set; } = Quaternion.Identity;
    public Vector3 Right => Rotation.Right;
    public Vector3 Up => Rotation.Up;
    public Vector3 Look => Rotation.Look;

    /// <summary>The rotation of a ring that lies across <see cref="Up"/>.</summary>
    protected Quaternion LevelRing => Rotation * UprightToLevel;

    /// <summary>Draws a circle in the XY plane of the rotation.</summary>
    protected static void DrawRing(Vector3 center, Quaternion rotation, float radius) =>
        Immediate.Draw(GetRingMesh(center, radius), Maths.Compose(center, rotation, new(radius, radius, 1)));

    protected void Draw(Mesh unitMesh, Vector3 position, Vector3 scale) =>
        Immediate.Draw(unitMesh, Maths.Compose(position, Rotation, scale));

    /// <summary>Turns one of the shape's axes along a direction. Normalized, because handles do this in every frame.</summary>
    protected void Align(Vector3 ownAxis, Vector3 direction, Vector3 perp180) =>
        Rotation = QuaternionEx.Normalize(QuaternionEx.FromToRotation3D(ownAxis, direction, perp180) * Rotation);

    // Lines shorter than a pixel drop out, which would make a small ring look dotted. So it gets only as many as keep it within a
    // quarter of a pixel of the true circle.
    static Mesh GetRingMesh(Vector3 center, float radius)
    {
        if (Camera.Current is not { } camera) return MeshPool.Get.UnitWireCircleXY;
        var radiusPx = Math.Abs(radius / camera.ScreenToEstimatedWorldSize(center, 1));
        var lines = 8;
        while (lines <= 64 && lines * lines < 20 * radiusPx) lines *= 2;
        if (lines > 64) return MeshPool.Get.UnitWireCircleXY;
        if (!CoarseRings.TryGetValue(lines, out var mesh))
            CoarseRings[lines] = mesh = CircleMesh.CreateWireCircleXY(1, lines + 1, Vector4.One)!;
        return mesh;
    }
}
