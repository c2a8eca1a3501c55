/*
 * Models an upright prism with a triangular base, which stands on BaseCenter and rises by Height.
 * BaseCenter lies halfway along the depth and isn't the triangle's centroid: with a Depth of 3,
 * the flat face is 1.5 behind it and the apex edge 1.5 ahead along Look. The derived points all
 * build on that, and setting one moves the prism without resizing it. PrismMath does the tests and
 * the corners.
 */
namespace Zarn;

/// <summary>A prism whose triangular base points along its look axis.</summary>
public sealed class TriangPrismShape3D : StandingShape3D
{
    public float Width { get; set => field = Math.Abs(value); } = 1;
    public float Depth { get; set => field = Math.Abs(value); } = 1;
    public Vector3 TopCenter { get => Top; set => Top = value; }
    public Vector3 Center { get => Middle; set => Middle = value; }
    /// <summary>The middle of the face opposite the apex edge.</summary>
    public Vector3 FrontCenter { get => Middle - Look * Depth / 2; set => Middle = value + Look * Depth / 2; }
    /// <summary>The middle of the apex edge.</summary>
    public Vector3 MidTip { get => Middle + Look * Depth / 2; set => Middle = value - Look * Depth / 2; }
    public PrismEpsilon Epsilon { get; set; }
    /// <summary>
    /// Affects ContainsPoint only; Raycast takes no epsilon.
    /// </summary>
    public float PtContainEps { get => Epsilon.PtContainEps; set => Epsilon = Epsilon with { PtContainEps = value }; }

    public void AlignWidth(Vector3 axis) => Align(Right, axis, Up);
    public void AlignHeight(Vector3 axis) => Align(Up, axis, Right);
    public void AlignDepth(Vector3 axis) => Align(Look, axis, Right);

    /// <summary>
    /// Depth becomes the altitude of the triangle, so a side of 2 gives a Width of 2 and a Depth of
    /// about 1.73. Height stays as it is.
    /// </summary>
    public void MakeEquilateral(float sideLength)
    {
        Width = sideLength;
        Depth = TriangleMath.GetEqTriangleAltitude(sideLength);
    }

    public bool ContainsPoint(Vector3 point) =>
        PrismMath.ContainsPoint(point, BaseCenter, Width, Depth, Width, Depth, Height, Rotation, Epsilon);

    public override bool Raycast(Ray ray, out float t) =>
        PrismMath.RaycastTriangular(ray, out t, BaseCenter, Width, Depth, Width, Depth, Height, Rotation);

    public override AABB GetAABB() => new(PrismMath.CalcTriangPrismCornerPoints(BaseCenter, Width, Depth, Width, Depth, Height, Rotation));
    public override void RenderSolid() => Draw(MeshPool.Get.UnitTriangularPrism, BaseCenter, new(Width, Height, Depth));
    public override void RenderWire() => Draw(MeshPool.Get.UnitWireTriangularPrism, BaseCenter, new(Width, Height, Depth));
}
