/*
 * Models a ring whose tube has a rectangular cross-section, placed by its center and rotation.
 * CoreRadius runs from the center to the middle of the tube, and the tube reaches HrzRadius to
 * either side of that and VertRadius up and down. TorusMath does the ray test, the bounds and the
 * extent points, while the wire frame is made of four rings at the edges of the tube.
 */
namespace Zarn;

/// <summary>A ring with a rectangular tube, about its up axis.</summary>
public sealed class CylTorusShape3D : PlacedShape3D
{
    public static Vector3 ModelCenter => Vector3.Zero;

    public Vector3 Center { get; set; }
    public float CoreRadius { get; set => field = Math.Abs(value); } = 1;
    /// <summary>Half the tube's width.</summary>
    public float HrzRadius { get; set => field = Math.Abs(value); } = 1;
    /// <summary>Half the tube's height.</summary>
    public float VertRadius { get; set => field = Math.Abs(value); } = 1;
    /// <summary>
    /// Bottom and Top lie on the central axis, level with the tube's lower and upper faces. Setting
    /// either moves Center and keeps VertRadius.
    /// </summary>
    public Vector3 Bottom { get => Center - Up * VertRadius; set => Center = value + Up * VertRadius; }
    public Vector3 Top { get => Center + Up * VertRadius; set => Center = value - Up * VertRadius; }
    public TorusEpsilon Epsilon { get; set; }
    public float CylHrzRadiusEps { get => Epsilon.CylHrzRadius; set => Epsilon = Epsilon with { CylHrzRadius = value }; }
    public float CylVertRadiusEps { get => Epsilon.CylVertRadius; set => Epsilon = Epsilon with { CylVertRadius = value }; }

    public List<Vector3> GetHrzExtents() => TorusMath.Calc3DHrzExtentPoints(Center, CoreRadius, HrzRadius, Rotation);
    public override AABB GetAABB() => TorusMath.CalcCylAABB(Center, CoreRadius, HrzRadius, VertRadius, Rotation);

    public override bool Raycast(Ray ray, out float t) =>
        TorusMath.RaycastCylindrical(ray, out t, Center, CoreRadius, HrzRadius, VertRadius, Rotation, Epsilon);

    /// <inheritdoc cref="TorusShape3D.RenderSolid"/>
    public override void RenderSolid() => Draw(MeshPool.Get.UnitCylindricalTorus, Center, Vector3.One);

    public override void RenderWire()
    {
        // With a CoreRadius of 5 and an HrzRadius of 1, the outer rings have radius 6 and the
        // inner ones 4.
        DrawRing(Bottom, LevelRing, CoreRadius + HrzRadius);
        DrawRing(Top, LevelRing, CoreRadius + HrzRadius);
        DrawRing(Bottom, LevelRing, CoreRadius - HrzRadius);
        DrawRing(Top, LevelRing, CoreRadius - HrzRadius);
    }
}
