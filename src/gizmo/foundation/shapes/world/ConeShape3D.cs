/*
 * Models a cone that stands on BaseCenter and rises by Height along its up axis to Tip. Position,
 * height and rotation come from the base classes, and this class adds the base radius, the tests
 * through ConeMath and the drawing. The wire frame is built from rings and lines in each call, and
 * its descriptor sets how dense they are in Detailed mode.
 */
namespace Zarn;

public sealed class ConeShape3D : StandingShape3D
{
    public enum WireRenderMode { Basic, Detailed }

    public sealed class WireRenderDescriptor
    {
        public WireRenderMode WireMode { get; set; }
        /// <summary>
        /// At least 2, because RenderWire draws one ring fewer and would otherwise lose the base
        /// circle.
        /// </summary>
        public int NumDetailAxialRings { get; set => field = Math.Max(value, 2); } = 20;
        public int NumDetailAxialSegments { get; set => field = Math.Max(value, 2); } = 20;
    }

    public float BaseRadius { get; set => field = Math.Abs(value); } = 1;
    public Vector3 Tip { get => Top; set => Top = value; }
    public WireRenderDescriptor WireRenderDesc { get; } = new();
    public ConeEpsilon Epsilon { get; set; }
    public float HrzEps { get => Epsilon.HrzEps; set => Epsilon = Epsilon with { HrzEps = value }; }
    public float VertEps { get => Epsilon.VertEps; set => Epsilon = Epsilon with { VertEps = value }; }

    /// <summary>
    /// Only the rotation changes, so the cone swings about BaseCenter and the tip moves.
    /// </summary>
    public void AlignTip(Vector3 axis) => Align(CentralAxis, axis, Look);
    public List<Vector3> GetBaseExtents() => ConeMath.CalcConeBaseExtentPoints(BaseCenter, BaseRadius, Rotation);
    public bool ContainsPoint(Vector3 point) => ConeMath.ContainsPoint(point, BaseCenter, BaseRadius, Height, Rotation, Epsilon);
    public override bool Raycast(Ray ray, out float t) => ConeMath.Raycast(ray, out t, BaseCenter, BaseRadius, Height, Rotation, Epsilon);
    public override void RenderSolid() => Draw(MeshPool.Get.UnitCone, BaseCenter, new(BaseRadius, Height, BaseRadius));

    public override AABB GetAABB()
    {
        // A cone is the convex hull of its base circle and its tip, so a box around these two
        // holds all of it.
        var box = CircleMath.CalcAABB(BaseCenter, BaseRadius, LevelRing);
        box.Encapsulate(Tip);
        return box;
    }

    public override void RenderWire()
    {
        // The last of the detailed rings would be a point at the tip.
        var isDetailed = WireRenderDesc.WireMode == WireRenderMode.Detailed;
        var rings = isDetailed ? WireRenderDesc.NumDetailAxialRings - 1 : 1;
        for (var i = 0; i < rings; i++)
        {
            // Runs from 0 at the base and stays below 1. With 20 detailed rings 19 are drawn, the
            // last at 18/19 of the height with 1/19 of the base radius.
            var rise = (float)i / rings;
            DrawRing(Vector3.Lerp(BaseCenter, Tip, rise), LevelRing, BaseRadius * (1 - rise));
        }
        var lines = isDetailed ? WireRenderDesc.NumDetailAxialSegments : 4;
        for (var i = 0; i < lines; i++)
            GLRenderer.DrawLine3D(BaseCenter + Vector3.Transform(Right, Maths.AngleAxis(360f * i / lines, Up)) * BaseRadius, Tip);
    }
}
