namespace Zarn;

/// <summary>A shape with a rotation of its own, drawn as a unit mesh or as rings.</summary>
public abstract class PlacedShape3D : Shape3D
{
    static readonly Quaternion UprightToLevel = Maths.AngleAxis(90, Vector3.UnitX);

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
        Immediate.Draw(MeshPool.Get.UnitWireCircleXY, Maths.Compose(center, rotation, new(radius, radius, 1)));

    protected void Draw(Mesh unitMesh, Vector3 position, Vector3 scale) =>
        Immediate.Draw(unitMesh, Maths.Compose(position, Rotation, scale));

    /// <summary>Turns one of the shape's axes along a direction. Normalized, because handles do this in every frame.</summary>
    protected void Align(Vector3 ownAxis, Vector3 direction, Vector3 perp180) =>
        Rotation = QuaternionEx.Normalize(QuaternionEx.FromToRotation3D(ownAxis, direction, perp180) * Rotation);
}
