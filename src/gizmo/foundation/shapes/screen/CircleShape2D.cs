/*
 * Draws, bounds and hit-tests a circle given by Center and Radius in pixels. A cached unit circle
 * supplies the outline, and the draw calls scale it by Radius and move it to Center, so moving or
 * resizing does not rebuild it. RotationDegrees affects only the extent points.
 */
namespace Zarn;

public sealed class CircleShape2D : RotatedShape2D
{
    public static Vector2 ModelCenter => Vector2.Zero;

    public Vector2 Center { get; set; }
    public float Radius { get; set => field = Math.Abs(value); } = 1;
    public int NumBorderPoints { get; set => field = Math.Max(value, 4); } = 100;
    public Shape2DPtContainMode PtContainMode { get; set; }
    public CircleEpsilon Epsilon { get; set; }
    /// <summary>
    /// Replaces Epsilon with a copy that differs in one tolerance and keeps the rest.
    /// </summary>
    public float RadiusEps { get => Epsilon.RadiusEps; set => Epsilon = Epsilon with { RadiusEps = value }; }
    public float WireEps { get => Epsilon.WireEps; set => Epsilon = Epsilon with { WireEps = value }; }

    /// <summary>A unit circle, stale only when the number of points changes.</summary>
    List<Vector2> ModelBorderPoints =>
        field = field?.Count == NumBorderPoints ? field : PrimitiveFactory.Generate2DCircleBorderPointsCW(ModelCenter, 1, NumBorderPoints);

    /// <summary>
    /// The points turn with the shape: at Center (100, 50), Radius 10 and 90 degrees, Right gives
    /// (100, 60).
    /// </summary>
    public Vector2 GetExtentPoint(Shape2DExtentPoint extentPoint) => GetExtentPoint(extentPoint, Center, new(Radius));
    public List<Vector2> GetExtentPoints() => CircleMath.Calc2DExtentPoints(Center, Radius, RotationDegrees);
    public override Rect GetEncapsulatingRect() => RectEx.FromCenterAndSize(Center, new(2 * Radius));

    public override void RenderArea(Camera camera) =>
        GLRenderer.DrawTriangleFan2D(ModelCenter, ModelBorderPoints, Center, new(Radius), camera);

    public override void RenderBorder(Camera camera) => GLRenderer.DrawLines2D(ModelBorderPoints, Center, new(Radius), camera);

    public override bool ContainsPoint(Vector2 point) => PtContainMode == Shape2DPtContainMode.OnBorder
        ? CircleMath.Is2DPointOnBorder(point, Center, Radius, Epsilon)
        : CircleMath.Contains2DPoint(point, Center, Radius, Epsilon);
}
