/*
 * Keeps a list of screen points and draws, bounds and hit-tests the polygon they form.
 * SetClockwisePoints, CopyPoints and MakeSphereBorder replace the list and mark the thick border
 * dirty; the second outline is computed only when ThickBorderPoints is next read. ContainsPoint
 * and RenderBorder choose between area, thin line and thick border by PtContainMode and
 * BorderRenderDesc. The static scratch lists are shared by all polygons, so their contents hold
 * only until the next use.
 */
using System.Runtime.InteropServices;

namespace Zarn;

/// <summary>A convex polygon with clockwise corners. Its outline is drawn closed only if the last point repeats the first.</summary>
public sealed class PolygonShape2D : Shape2D
{
    public enum ThickBorderFillMode { Filled, Border }

    /// <summary>A new thickness or direction takes effect when the polygon's points are next replaced.</summary>
    public sealed class BorderRenderDescriptor
    {
        public Shape2DBorderType BorderType { get; set; }
        public float Thickness { get; set => field = Math.Abs(value); } = 5;
        public Shape2DBorderDirection Direction { get; set; } = Shape2DBorderDirection.Outward;
        public ThickBorderFillMode FillMode { get; set; }
    }

    // Scratch lists, so that a polygon which follows the camera does not allocate.
    static readonly List<Vector3> Silhouette = [];
    static readonly List<Vector2> BorderQuads = [];

    readonly List<Vector2> thickBorderPoints = [];
    bool isThickBorderDirty = true;

    public int NumPoints => Points.Count;
    public bool IsClosed { get; private set; }
    public Shape2DPtContainMode PtContainMode { get; set; }
    public BorderRenderDescriptor BorderRenderDesc { get; } = new();
    public PolygonEpsilon Epsilon { get; set; }
    public float AreaEps { get => Epsilon.AreaEps; set => Epsilon = Epsilon with { AreaEps = value }; }
    public float WireEps { get => Epsilon.WireEps; set => Epsilon = Epsilon with { WireEps = value }; }
    public float ThickWireEps { get => Epsilon.ThickWireEps; set => Epsilon = Epsilon with { ThickWireEps = value }; }

    internal List<Vector2> Points { get; } = [];

    bool IsThin => BorderRenderDesc.BorderType == Shape2DBorderType.Thin;
    /// <summary>
    /// The cast carries the number over, so both enums must give inward and outward the same
    /// values, here 0 and 1.
    /// </summary>
    PrimitiveFactory.PolyBorderDirection Direction => (PrimitiveFactory.PolyBorderDirection)BorderRenderDesc.Direction;

    List<Vector2> ThickBorderPoints
    {
        get
        {
            if (isThickBorderDirty) CalculateThickBorderPoints();
            return thickBorderPoints;
        }
    }

    public List<Vector2> GetPoints() => [.. Points];

    public void SetClockwisePoints(IReadOnlyList<Vector2> cwPoints, bool isClosed)
    {
        // Points is emptied before cwPoints is read, so a caller must not pass this polygon's own
        // list.
        ClearPoints(isClosed);
        Points.AddRange(cwPoints);
    }

    public void CopyPoints(PolygonShape2D sourcePoly)
    {
        isThickBorderDirty = true;
        // Copying from itself would clear the points before reading them, so that case only marks
        // the border dirty, which lets a new thickness or direction take effect.
        if (sourcePoly != this) SetClockwisePoints(sourcePoly.Points, sourcePoly.IsClosed);
    }

    /// <summary>Takes the outline of a sphere as the camera sees it, or no points if it reaches behind the camera.</summary>
    public void MakeSphereBorder(Vector3 sphereCenter, float sphereRadius, int numPoints, Camera camera)
    {
        // Clearing first leaves an empty polygon, not the previous outline, when the sphere yields
        // no points.
        ClearPoints(isClosed: true);
        foreach (var point in PrimitiveFactory.GenerateSphereBorderPoints(camera, sphereCenter, sphereRadius, numPoints, Silhouette))
            Points.Add(camera.ToPixel(point).AsVector2());
    }

    public Vector2 GetExtentPoint(Shape2DExtentPoint extentPoint)
    {
        var rect = GetEncapsulatingRect();
        // These are points of the bounding rectangle, not always of the outline: for one from (10,
        // 20) to (30, 60), Right gives (30, 40).
        return GetExtentPoint(extentPoint, rect.Center, new(rect.Size.X / 2, 0), new(0, rect.Size.Y / 2));
    }

    public override Rect GetEncapsulatingRect()
    {
        if (NumPoints == 0) return default;
        var min = Points[0];
        var max = Points[0];
        foreach (var point in Points)
        {
            min = Vector2.Min(min, point);
            max = Vector2.Max(max, point);
        }
        return Rect.Between(min, max);
    }

    public override bool ContainsPoint(Vector2 point)
    {
        // The area test takes a list without edges for the whole screen.
        if (NumPoints < 3) return false;
        var points = CollectionsMarshal.AsSpan(Points);
        if (PtContainMode == Shape2DPtContainMode.InsideArea) return PolygonMath.Contains2DPoint(point, points, IsClosed, Epsilon);
        if (IsThin) return PolygonMath.Is2DPointOnBorder(point, points, IsClosed, Epsilon);
        // Reading ThickBorderPoints may refill that list but leaves Points alone, so the span
        // taken above stays valid.
        var border = CollectionsMarshal.AsSpan(ThickBorderPoints);
        return PolygonMath.Is2DPointOnThickBorder(point, points, border, IsClosed, BorderRenderDesc.Direction, Epsilon);
    }

    /// <summary>
    /// The fan spreads from the middle of the bounding rectangle, which lies in the polygon as long
    /// as it is convex.
    /// </summary>
    public override void RenderArea(Camera camera) => GLRenderer.DrawTriangleFan2D(GetEncapsulatingRect().Center, Points, camera);

    public override void RenderBorder(Camera camera)
    {
        if (!IsThin && BorderRenderDesc.FillMode == ThickBorderFillMode.Filled)
        {
            PrimitiveFactory.Generate2DPolyBorderQuadsCW(Points, ThickBorderPoints, Direction, IsClosed, BorderQuads);
            GLRenderer.DrawQuads2D(BorderQuads, camera);
            return;
        }
        // A thin border is this line alone; a thick one in Border mode adds the second outline and
        // leaves the space between unfilled.
        GLRenderer.DrawLines2D(Points, camera);
        if (!IsThin) GLRenderer.DrawLines2D(ThickBorderPoints, camera);
    }

    void CalculateThickBorderPoints()
    {
        PrimitiveFactory.Generate2DPolyBorderPointsCW(Points, Direction, BorderRenderDesc.Thickness, IsClosed, thickBorderPoints);
        isThickBorderDirty = false;
    }

    void ClearPoints(bool isClosed)
    {
        Points.Clear();
        IsClosed = isClosed;
        isThickBorderDirty = true;
    }
}
