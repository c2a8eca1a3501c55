/*
 * Models a pyramid with a rectangular base that stands on BaseCenter and rises by Height to Tip.
 * Both the solid and the wire frame are unit meshes scaled by width, height and depth, and
 * PyramidMath does the tests.
 */
namespace Zarn;

public sealed class PyramidShape3D : StandingShape3D
{
    public float BaseWidth { get; set => field = Math.Abs(value); } = 1;
    public float BaseDepth { get; set => field = Math.Abs(value); } = 1;
    public Vector3 Tip { get => Top; set => Top = value; }
    public PyramidEpsilon Epsilon { get; set; }
    /// <summary>
    /// Affects ContainsPoint only; Raycast takes no epsilon.
    /// </summary>
    public float PtContainEps { get => Epsilon.PtContainEps; set => Epsilon = Epsilon with { PtContainEps = value }; }

    public void PointTipAlongAxis(Vector3 axis) => Align(CentralAxis, axis, Right);
    public List<Vector3> GetBaseCornerPoints() => PyramidMath.CalcBaseCornerPoints(BaseCenter, BaseWidth, BaseDepth, Rotation);
    /// <summary>
    /// The four base corners and the tip span the whole solid, so their box bounds it at any
    /// rotation.
    /// </summary>
    public override AABB GetAABB() => new(GetBaseCornerPoints().Append(Tip));
    public override void RenderSolid() => Draw(MeshPool.Get.UnitPyramid, BaseCenter, new(BaseWidth, Height, BaseDepth));
    public override void RenderWire() => Draw(MeshPool.Get.UnitWirePyramid, BaseCenter, new(BaseWidth, Height, BaseDepth));

    public override bool Raycast(Ray ray, out float t) =>
        PyramidMath.Raycast(ray, out t, BaseCenter, BaseWidth, BaseDepth, Height, Rotation);

    public bool ContainsPoint(Vector3 point) =>
        PyramidMath.ContainsPoint(point, BaseCenter, BaseWidth, BaseDepth, Height, Rotation, Epsilon);
}
