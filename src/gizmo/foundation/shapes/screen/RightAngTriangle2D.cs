/*
 * Builds its three corners from RightAngleCorner, the two leg lengths and the rotation, and leaves
 * drawing and bounds to the base class.
 */
namespace Zarn;

/// <summary>A right-angled triangle whose legs run along its right and up axes.</summary>
public sealed class RightAngTriangle2D : TriangleShape2D
{
    public static Vector2 ModelRightAngleCorner => Vector2.Zero;

    public Vector2 RightAngleCorner { get; set; }
    public float XLength { get; set => field = Math.Abs(value); } = 1;
    public float YLength { get; set => field = Math.Abs(value); } = 1;
    public TriangleEpsilon Epsilon { get; set; }
    public float AreaEps { get => Epsilon.AreaEps; set => Epsilon = Epsilon with { AreaEps = value }; }

    /// <summary>
    /// Right angle, top, then right is clockwise with Y up; lengths are stored as absolute values,
    /// so a negative one cannot reverse the order.
    /// </summary>
    protected override (Vector2, Vector2, Vector2) Corners =>
        (RightAngleCorner, RightAngleCorner + Up * YLength, RightAngleCorner + Right * XLength);

    public List<Vector2> GetPoints() => TriangleMath.CalcRATriangle2DPoints(RightAngleCorner, XLength, YLength, RotationDegrees);
    public override bool ContainsPoint(Vector2 point) => Contains(point, Epsilon);
}
