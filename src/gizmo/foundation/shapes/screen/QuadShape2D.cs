/*
 * Draws, bounds and hit-tests a rectangle that turns about its Center. Right and Up from the base
 * class follow RotationDegrees, and the extent points, bounding rectangle and AlignWidth are built
 * on those axes. Size is kept non-negative however it is set, since Width and Height write through
 * it.
 */
namespace Zarn;

public sealed class QuadShape2D : RotatedShape2D
{
    public static Vector2 ModelCenter => Vector2.Zero;

    public Vector2 Center { get; set; }
    /// <summary>
    /// Keeps the sign while dropping whole turns: 450 becomes 90 and -450 becomes -90.
    /// </summary>
    public override float RotationDegrees { set => base.RotationDegrees = value % 360; }
    public Vector2 Size { get; set => field = Vector2.Abs(value); } = Vector2.One;
    public float Width { get => Size.X; set => Size = Size with { X = value }; }
    public float Height { get => Size.Y; set => Size = Size with { Y = value }; }
    public Vector2 Extents => Size / 2;
    public Shape2DPtContainMode PtContainMode { get; set; }
    public QuadEpsilon Epsilon { get; set; }
    public Vector2 SizeEps { get => Epsilon.SizeEps; set => Epsilon = Epsilon with { SizeEps = value }; }
    public float WidthEps { get => Epsilon.WidthEps; set => Epsilon = Epsilon with { WidthEps = value }; }
    public float HeightEps { get => Epsilon.HeightEps; set => Epsilon = Epsilon with { HeightEps = value }; }
    public float WireEps { get => Epsilon.WireEps; set => Epsilon = Epsilon with { WireEps = value }; }

    /// <summary>
    /// The turn from the present Right to the axis is applied on top of the current rotation, and
    /// the result is stored as an angle.
    /// </summary>
    public void AlignWidth(Vector2 axis) => RotationDegrees = (QuaternionEx.FromToRotation2D(Right, axis) * Rotation).ConvertTo2DRotation();

    /// <inheritdoc cref="BoxShape3D.GetSizeAlongDirection"/>
    public float GetSizeAlongDirection(Vector2 direction) => direction.AbsDot(Right * Width + Up * Height);

    public Vector2 GetExtentPoint(Shape2DExtentPoint extentPoint) => GetExtentPoint(extentPoint, Center, Extents);
    /// <summary>
    /// Absolute axes give the upright bounds: 4 by 2 turned by 90 degrees gives (0, 4) + (2, 0), so
    /// 2 by 4.
    /// </summary>
    public override Rect GetEncapsulatingRect() => RectEx.FromCenterAndSize(Center, Right.Abs() * Width + Up.Abs() * Height);
    public override void RenderArea(Camera camera) => GraphicsEx.DrawQuad2D(Center, Size, RotationDegrees, camera);
    public override void RenderBorder(Camera camera) => GraphicsEx.DrawQuadBorder2D(Center, Size, RotationDegrees, camera);

    public override bool ContainsPoint(Vector2 point) => PtContainMode == Shape2DPtContainMode.OnBorder
        ? QuadMath.Is2DPointOnBorder(point, Center, Width, Height, RotationDegrees, Epsilon)
        : QuadMath.Contains2DPoint(point, Center, Width, Height, RotationDegrees, Epsilon);
}
