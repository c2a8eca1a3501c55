/*
 * Models an equilateral triangle by its centroid, side length and rotation. The corners aren't
 * stored: GetPoint works them out from these three on each read, and the edges, ray tests and
 * bounds are all built on it. Raycast tests the filled triangle and RaycastWire its outline, with
 * no mode to switch between them. Drawing scales a unit mesh by the side length instead of using
 * the corners.
 */
namespace Zarn;

/// <summary>An equilateral triangle whose apex points along its up axis.</summary>
public sealed class EqTriangle3D : FlatShape3D
{
    public static Vector3 ModelCentroid => Vector3.Zero;

    public Vector3 Centroid { get; set; }
    public float SideLength { get; set => field = Math.Abs(value); } = 1;
    public float Altitude => TriangleMath.GetEqTriangleAltitude(SideLength);
    public float CentroidAltitude => TriangleMath.GetEqTriangleCentroidAltitude(SideLength);
    public TriangleEpsilon Epsilon { get; set; }
    public float AreaEps { get => Epsilon.AreaEps; set => Epsilon = Epsilon with { AreaEps = value }; }
    public float ExtrudeEps { get => Epsilon.ExtrudeEps; set => Epsilon = Epsilon with { ExtrudeEps = value }; }
    public float WireEps { get => Epsilon.WireEps; set => Epsilon = Epsilon with { WireEps = value }; }

    Vector3 LeftPoint => GetPoint(EqTrianglePoint.Left);
    Vector3 TopPoint => GetPoint(EqTrianglePoint.Top);
    Vector3 RightPoint => GetPoint(EqTrianglePoint.Right);

    public Vector3 GetPoint(EqTrianglePoint point) => Centroid + TriangleMath.CalcEqTriangleOffset(point, SideLength, Rotation);

    /// <summary>Moves the whole triangle.</summary>
    public void SetPoint(EqTrianglePoint point, Vector3 pointValue) => Centroid += pointValue - GetPoint(point);

    /// <summary>
    /// Edges run left to top, top to right and right to left, so the three vectors add up to zero.
    /// A value other than the first two gives the last edge.
    /// </summary>
    public Vector3 GetEdge(EqTriangleEdge edge) => edge switch
    {
        EqTriangleEdge.LeftTop => TopPoint - LeftPoint,
        EqTriangleEdge.TopRight => RightPoint - TopPoint,
        _ => LeftPoint - RightPoint,
    };

    // Edge k starts at corner k.
    public Vector3 GetEdgeMidPoint(EqTriangleEdge edge) => GetPoint((EqTrianglePoint)edge) + GetEdge(edge) / 2;

    public override bool Raycast(Ray ray, out float t) => TriangleMath.Raycast(ray, out t, LeftPoint, TopPoint, RightPoint, Epsilon);
    public override AABB GetAABB() => new([LeftPoint, TopPoint, RightPoint]);
    public override void RenderSolid() => Draw(MeshPool.Get.UnitEqTriangleXY, Centroid, new(SideLength, SideLength, 1));
    public override void RenderWire() => Draw(MeshPool.Get.UnitWireEqTriangleXY, Centroid, new(SideLength, SideLength, 1));

    public override bool RaycastWire(Ray ray, out float t) =>
        TriangleMath.RaycastWire(ray, out t, LeftPoint, TopPoint, RightPoint, Epsilon);
}
