/*
 * Models a rectangle in world space by its center, its size and the inherited rotation, used
 * either as a filled face or as an outline. QuadMath works out the corners from that state, and
 * the bounds and the partly drawn outline are built on them. RaycastMode picks the area or the
 * outline for Raycast, while WireEdgeFlags picks which edges are drawn. The two settings are
 * independent, and the ray tests don't look at the edge flags, so an edge that isn't drawn can
 * still be hit.
 */
namespace Zarn;

public sealed class QuadShape3D : FlatShape3D
{
    /// <summary>Bit k is the edge from corner k to the next one.</summary>
    [Flags]
    public enum WireEdgeFlags { None = 0, Top = 1, Right = 2, Bottom = 4, Left = 8, All = 15 }

    public sealed class WireRenderDescriptor
    {
        public WireEdgeFlags WireEdgeFlags { get; set; } = WireEdgeFlags.All;
    }

    public static Vector3 ModelCenter => Vector3.Zero;

    public Vector3 Center { get; set; }
    /// <summary>
    /// Drops the signs; Width and Height write through here, so they can't turn negative either.
    /// </summary>
    public Vector2 Size { get; set => field = Vector2.Abs(value); } = Vector2.One;
    public float Width { get => Size.X; set => Size = Size with { X = value }; }
    public float Height { get => Size.Y; set => Size = Size with { Y = value }; }
    public Shape3DRaycastMode RaycastMode { get; set; }
    public WireRenderDescriptor WireRenderDesc { get; } = new();
    public QuadEpsilon Epsilon { get; set; }
    public Vector2 SizeEps { get => Epsilon.SizeEps; set => Epsilon = Epsilon with { SizeEps = value }; }
    public float WidthEps { get => Epsilon.WidthEps; set => Epsilon = Epsilon with { WidthEps = value }; }
    public float HeightEps { get => Epsilon.HeightEps; set => Epsilon = Epsilon with { HeightEps = value }; }
    public float ExtrudeEps { get => Epsilon.ExtrudeEps; set => Epsilon = Epsilon with { ExtrudeEps = value }; }
    public float WireEps { get => Epsilon.WireEps; set => Epsilon = Epsilon with { WireEps = value }; }

    public List<Vector3> GetCornerPoints() => QuadMath.Calc3DQuadCornerPoints(Center, Size, Rotation);
    public List<Vector3> GetCorners() => GetCornerPoints();
    public Vector3 GetCornerPosition(QuadCorner corner) => QuadMath.Calc3DQuadCorner(Center, Size, Rotation, corner);

    /// <summary>Moves the whole quad.</summary>
    public void SetCornerPointPosition(QuadCorner corner, Vector3 position) => Center += position - GetCornerPosition(corner);

    public bool ContainsPoint(Vector3 point, bool checkOnPlane) =>
        QuadMath.Contains3DPoint(point, checkOnPlane, Center, Width, Height, Right, Up, Epsilon);

    public override bool Raycast(Ray ray, out float t) => RaycastMode == Shape3DRaycastMode.Wire
        ? RaycastWire(ray, out t)
        : QuadMath.Raycast(ray, out t, Center, Width, Height, Right, Up, Epsilon);

    public override bool RaycastWire(Ray ray, out float t) => QuadMath.RaycastWire(ray, out t, Center, Width, Height, Right, Up, Epsilon);
    public override AABB GetAABB() => new(GetCornerPoints());
    public override void RenderSolid() => Draw(MeshPool.Get.UnitQuadXY, Center, new(Size, 1));

    public override void RenderWire()
    {
        var edges = WireRenderDesc.WireEdgeFlags;
        // The full outline is a single mesh, so the edge-by-edge path runs only when some edges
        // are left out. With None it draws nothing.
        if (edges == WireEdgeFlags.All)
        {
            Draw(MeshPool.Get.UnitWireQuadXY, Center, new(Size, 1));
            return;
        }
        for (var i = 0; i < 4; i++)
        {
            // Bit i stands for the edge from corner i to corner i + 1, and the remainder closes
            // the loop. For Left, i is 3 and 1 << 3 is 8, so the line runs from corner 3 back to
            // corner 0. Reordering QuadCorner or the flags would draw the wrong edges.
            if (edges.HasFlag((WireEdgeFlags)(1 << i)))
                GLRenderer.DrawLine3D(GetCornerPosition((QuadCorner)i), GetCornerPosition((QuadCorner)((i + 1) % 4)));
        }
    }
}
