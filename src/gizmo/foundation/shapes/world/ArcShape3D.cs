/*
 * Describes an arc by Origin, StartPoint, Plane and a signed sweep, and answers ray, containment,
 * bounds and drawing requests from it. The private Arc property assembles these values on demand
 * and applies ForceShortestArc, so EndPoint, hit tests and border points agree on one sweep.
 * Border points are cached against that Arc. Call SetArcData before using the shape, since it
 * alone sets the plane.
 */
namespace Zarn;

/// <summary>A pie slice that sweeps from its start point about its plane's normal.</summary>
public sealed class ArcShape3D : Shape3D
{
    [Flags]
    public enum WireRenderFlags { None = 0, ExtremitiesBorder = 1, ArcBorder = 2, All = 3 }

    public sealed class WireRenderDescriptor
    {
        public WireRenderFlags WireFlags { get; set; } = WireRenderFlags.All;
    }

    // The border points are stale when the arc or their number differs from what they were generated for.
    readonly List<Vector3> borderPoints = [];
    /// <summary>
    /// Compared with the current Arc on each read, so setters need not mark anything stale.
    /// </summary>
    Arc borderPointsArc;

    public Plane Plane { get; private set; }
    public Vector3 Normal => Plane.Normal;
    public Vector3 StartPoint { get; private set; }
    public Vector3 EndPoint => Arc.End;
    /// <summary>
    /// Whole turns are dropped and the sign stays: 450 becomes 90, -450 becomes -90 and 360 becomes
    /// 0.
    /// </summary>
    public float DegreeAngleFromStart { get; set => field = value % 360; }
    public float AbsDegreeAngleFromStart => Math.Abs(DegreeAngleFromStart);
    public bool ForceShortestArc { get; set; }
    /// <summary>
    /// At least 3, so the empty list at the start never matches this count and the first read
    /// generates points.
    /// </summary>
    public int NumBorderPoints { get; set => field = Math.Max(value, 3); } = 100;
    public Shape3DRaycastMode RaycastMode { get; set; }
    public WireRenderDescriptor WireRenderDesc { get; } = new();
    public ArcEpsilon Epsilon { get; set; }
    public float AreaEps { get => Epsilon.AreaEps; set => Epsilon = Epsilon with { AreaEps = value }; }
    public float ExtrudeEps { get => Epsilon.ExtrudeEps; set => Epsilon = Epsilon with { ExtrudeEps = value }; }
    public float WireEps { get => Epsilon.WireEps; set => Epsilon = Epsilon with { WireEps = value }; }

    /// <summary>A negative radius moves the start point to the other side of the origin.</summary>
    public float Radius
    {
        get;
        set
        {
            field = value;
            StartPoint = Origin + StartDirection * value;
        }
    }

    /// <summary>The start point moves with it.</summary>
    public Vector3 Origin
    {
        get;
        set
        {
            // StartDirection is measured from the old origin, so this line must run before the
            // field changes.
            StartPoint = value + StartDirection * Radius;
            field = value;
        }
    }

    internal List<Vector3> BorderPoints
    {
        get
        {
            if (borderPointsArc == Arc && borderPoints.Count == NumBorderPoints) return borderPoints;
            borderPointsArc = Arc;
            // Arc.Degrees already reflects ForceShortestArc. The count check above saves work only
            // if the list is filled with exactly NumBorderPoints points.
            return PrimitiveFactory.Generate3DArcBorderPoints(Origin, StartPoint, Plane, Arc.Degrees, false, NumBorderPoints, borderPoints);
        }
    }

    Vector3 StartDirection => Maths.Normal(StartPoint - Origin);

    Arc Arc
    {
        get
        {
            var arc = new Arc(Origin, StartPoint, Normal, DegreeAngleFromStart);
            return ForceShortestArc ? arc.Short : arc;
        }
    }

    /// <summary>Both points are projected onto the plane. The start point only gives the direction.</summary>
    public void SetArcData(Plane plane, Vector3 origin, Vector3 startPoint, float radius)
    {
        Plane = plane;
        // The Origin setter also moves StartPoint, so the start is assigned after it; Radius comes
        // last and sets the distance. In the plane z = 0, origin (0, 0, 0), start (3, 4, 0) and
        // radius 10 give a start point of (6, 8, 0).
        Origin = plane.ProjectPoint(origin);
        StartPoint = plane.ProjectPoint(startPoint);
        Radius = radius;
    }

    public bool ContainsPoint(Vector3 point, bool checkOnPlane) => Arc.Contains(point, checkOnPlane, Epsilon);
    public override bool RaycastWire(Ray ray, out float t) => Arc.RaycastWire(ray, out t, Epsilon);
    /// <summary>
    /// The slice reaches in to its origin, which the curve's points need not enclose.
    /// </summary>
    public override AABB GetAABB() => new(BorderPoints.Append(Origin));
    public override void RenderSolid() => GLRenderer.DrawTriangleFan3D(Origin, BorderPoints);

    public override bool Raycast(Ray ray, out float t) =>
        RaycastMode == Shape3DRaycastMode.Wire ? RaycastWire(ray, out t) : Arc.Raycast(ray, out t, Epsilon);

    public override void RenderWire()
    {
        if (WireRenderDesc.WireFlags.HasFlag(WireRenderFlags.ArcBorder)) GLRenderer.DrawLines3D(BorderPoints);
        if (!WireRenderDesc.WireFlags.HasFlag(WireRenderFlags.ExtremitiesBorder)) return;
        GLRenderer.DrawLine3D(Origin, StartPoint);
        GLRenderer.DrawLine3D(Origin, EndPoint);
    }
}
