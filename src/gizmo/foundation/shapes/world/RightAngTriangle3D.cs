/*
 * Models a right-angled triangle by the corner at its right angle, two leg lengths, a sign for
 * each leg and a rotation. The lengths are stored without sign, and RealXLength and RealYLength
 * put the two parts together again. The leg ends, the mesh scale and the point list all use these
 * signed values, so drawing and tests agree on which way the legs run.
 */
namespace Zarn;

/// <summary>A right-angled triangle whose legs run along its right and up axes, or against them with a negative sign.</summary>
public sealed class RightAngTriangle3D : FlatShape3D
{
    public static Vector3 ModelRightAngleCorner => Vector3.Zero;

    public Vector3 RightAngleCorner { get; set; }
    public float XLength { get; set => field = Math.Abs(value); } = 1;
    public float YLength { get; set => field = Math.Abs(value); } = 1;
    public AxisSign XLengthSign { get; set; }
    public AxisSign YLengthSign { get; set; }
    public float RealXLength => XLength * XLengthSign.Factor();
    public float RealYLength => YLength * YLengthSign.Factor();
    public Plane Plane => PlaneEx.FromNormalAndPoint(Normal, RightAngleCorner);
    public Shape3DRaycastMode RaycastMode { get; set; }
    public TriangleEpsilon Epsilon { get; set; }
    public float AreaEps { get => Epsilon.AreaEps; set => Epsilon = Epsilon with { AreaEps = value }; }
    public float ExtrudeEps { get => Epsilon.ExtrudeEps; set => Epsilon = Epsilon with { ExtrudeEps = value }; }
    public float WireEps { get => Epsilon.WireEps; set => Epsilon = Epsilon with { WireEps = value }; }

    /// <summary>
    /// With an XLength of 3 and a negative sign this lies 3 units from the corner, against Right.
    /// </summary>
    Vector3 XEnd => RightAngleCorner + Right * RealXLength;
    Vector3 YEnd => RightAngleCorner + Up * RealYLength;
    /// <summary>
    /// A negative factor mirrors the unit mesh across the corner. If just one of the two is
    /// negative, the winding of the mesh is reversed as well.
    /// </summary>
    Vector3 Scale => new(RealXLength, RealYLength, 1);

    public List<Vector3> GetPoints() => TriangleMath.CalcRATriangle3DPoints(RightAngleCorner, RealXLength, RealYLength, Rotation);
    public override AABB GetAABB() => new(GetPoints());
    public override void RenderSolid() => Draw(MeshPool.Get.UnitRightAngledTriangleXY, RightAngleCorner, Scale);
    public override void RenderWire() => Draw(MeshPool.Get.UnitWireRightAngledTriangleXY, RightAngleCorner, Scale);
    public override bool RaycastWire(Ray ray, out float t) => TriangleMath.RaycastWire(ray, out t, RightAngleCorner, YEnd, XEnd, Epsilon);

    public override bool Raycast(Ray ray, out float t) => RaycastMode == Shape3DRaycastMode.Wire
        ? RaycastWire(ray, out t)
        : TriangleMath.Raycast(ray, out t, RightAngleCorner, YEnd, XEnd, Epsilon);

    public bool ContainsPoint(Vector3 point, bool checkOnPlane) =>
        TriangleMath.Contains3DPoint(point, checkOnPlane, RightAngleCorner, YEnd, XEnd, Epsilon);

    /// <summary>
    /// Sets the whole placement from signed leg lengths. The signs have to be read from the
    /// argument, because the length setters drop them: for (-3, 2), XLength becomes 3 and only
    /// XLengthSign records the direction.
    /// </summary>
    internal void Place(Vector3 corner, Quaternion rotation, Vector2 signedLengths)
    {
        RightAngleCorner = corner;
        Rotation = rotation;
        XLength = signedLengths.X;
        YLength = signedLengths.Y;
        XLengthSign = AxisHelper.SignOf(signedLengths.X);
        YLengthSign = AxisHelper.SignOf(signedLengths.Y);
    }
}
