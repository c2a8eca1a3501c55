/*
 * Models a circle in world space, either as a filled disc or as an outline, from a center, a
 * radius and the inherited rotation. Drawing and the extent points use the full rotation, while
 * the ray and point tests need only the normal, since turning a circle about its normal changes
 * nothing. CircleMath does the geometry and gets Epsilon with each test.
 */
namespace Zarn;

public sealed class CircleShape3D : FlatShape3D
{
    public static Vector3 ModelCenter => Vector3.Zero;

    public Vector3 Center { get; set; }
    public float Radius { get; set => field = Math.Abs(value); } = 1;
    public Shape3DRaycastMode RaycastMode { get; set; }
    public CircleEpsilon Epsilon { get; set; }
    public float RadiusEps { get => Epsilon.RadiusEps; set => Epsilon = Epsilon with { RadiusEps = value }; }
    public float ExtrudeEps { get => Epsilon.ExtrudeEps; set => Epsilon = Epsilon with { ExtrudeEps = value }; }
    public float WireEps { get => Epsilon.WireEps; set => Epsilon = Epsilon with { WireEps = value }; }

    public List<Vector3> GetExtentPoints() => CircleMath.Calc3DExtentPoints(Center, Radius, Rotation);
    public override AABB GetAABB() => CircleMath.CalcAABB(Center, Radius, Rotation);
    public override void RenderSolid() => Draw(MeshPool.Get.UnitCircleXY, Center, new(Radius));
    public override void RenderWire() => DrawRing(Center, Rotation, Radius);
    public override bool RaycastWire(Ray ray, out float t) => CircleMath.RaycastWire(ray, out t, Center, Radius, Normal, Epsilon);

    /// <summary>
    /// RaycastMode decides only what this method tests; RaycastWire tests the outline in either
    /// mode.
    /// </summary>
    public override bool Raycast(Ray ray, out float t) =>
        RaycastMode == Shape3DRaycastMode.Wire ? RaycastWire(ray, out t) : CircleMath.Raycast(ray, out t, Center, Radius, Normal, Epsilon);

    public bool ContainsPoint(Vector3 point, bool checkOnPlane) =>
        CircleMath.Contains3DPoint(point, checkOnPlane, Center, Radius, Normal, Epsilon);
}
