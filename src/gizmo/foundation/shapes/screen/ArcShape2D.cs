/*
 * Puts a flat pie slice on screen by lifting its points into 3D and leaving the arc geometry to a
 * private ArcShape3D. Properties pass straight through to that object, so it holds the arc's
 * state, and results are converted back to Vector2 when read. Drawing the curve and the bounding
 * rectangle both go through BorderPoints. Set Origin before SetArcData, which measures the start
 * direction from the origin in force.
 */
namespace Zarn;

/// <summary>A pie slice. A positive sweep is counterclockwise.</summary>
public sealed class ArcShape2D : Shape2D
{
    [Flags]
    public enum BorderRenderFlags { None = 0, ExtremitiesBorder = 1, ArcBorder = 2, All = 3 }

    public sealed class BorderRenderDescriptor
    {
        public BorderRenderFlags BorderFlags { get; set; } = BorderRenderFlags.All;
    }

    readonly ArcShape3D lifted = new();
    readonly List<Vector2> borderPoints = [];

    /// <summary>
    /// Only SetArcData gives the lifted arc its plane, z = 0 with the normal towards +Z, so it runs
    /// before anything else can use the shape.
    /// </summary>
    public ArcShape2D() => SetArcData(Vector2.Zero, 0);

    public Vector2 Origin { get => lifted.Origin.AsVector2(); set => lifted.Origin = value.ToVector3(); }
    public Vector2 StartPoint => lifted.StartPoint.AsVector2();
    public Vector2 EndPoint => lifted.EndPoint.AsVector2();
    public float Radius { get => lifted.Radius; set => lifted.Radius = value; }
    public float DegreeAngleFromStart { get => lifted.DegreeAngleFromStart; set => lifted.DegreeAngleFromStart = value; }
    public float AbsDegreeAngleFromStart => lifted.AbsDegreeAngleFromStart;
    public bool ForceShortestArc { get => lifted.ForceShortestArc; set => lifted.ForceShortestArc = value; }
    public int NumBorderPoints { get => lifted.NumBorderPoints; set => lifted.NumBorderPoints = value; }
    public ArcEpsilon Epsilon { get => lifted.Epsilon; set => lifted.Epsilon = value; }
    public float AreaEps { get => lifted.AreaEps; set => lifted.AreaEps = value; }
    public BorderRenderDescriptor BorderRenderDesc { get; } = new();

    internal List<Vector2> BorderPoints
    {
        get
        {
            // Refilled on each read, because the lifted arc may have changed; the one list is
            // reused, so copy it to keep the points.
            borderPoints.Clear();
            foreach (var point in lifted.BorderPoints) borderPoints.Add(point.AsVector2());
            return borderPoints;
        }
    }

    /// <summary>The start point only gives the direction from <see cref="Origin"/>.</summary>
    public void SetArcData(Vector2 startPoint, float radius) =>
        lifted.SetArcData(new(Vector3.UnitZ, 0), lifted.Origin, startPoint.ToVector3(), radius);

    /// <summary>The rectangle around the curve, which need not contain the origin.</summary>
    public override Rect GetEncapsulatingRect() => RectEx.FromPoints(BorderPoints);

    /// <summary>
    /// The point is lifted into the arc's own plane, so the distance to the plane is not checked.
    /// </summary>
    public override bool ContainsPoint(Vector2 point) => lifted.ContainsPoint(point.ToVector3(), checkOnPlane: false);
    public override void RenderArea(Camera camera) => GLRenderer.DrawTriangleFan2D(Origin, BorderPoints, camera);

    public override void RenderBorder(Camera camera)
    {
        if (BorderRenderDesc.BorderFlags.HasFlag(BorderRenderFlags.ArcBorder)) GLRenderer.DrawLines2D(BorderPoints, camera);
        if (!BorderRenderDesc.BorderFlags.HasFlag(BorderRenderFlags.ExtremitiesBorder)) return;
        GLRenderer.DrawLine2D(Origin, StartPoint, camera);
        GLRenderer.DrawLine2D(Origin, EndPoint, camera);
    }
}
