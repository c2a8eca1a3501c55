namespace Zarn;

/// <summary>A screen shape with a rotation of its own. Positive angles turn counterclockwise.</summary>
public abstract class RotatedShape2D : Shape2D
{
    public static Vector2 ModelRight => Vector2.UnitX;
    public static Vector2 ModelUp => Vector2.UnitY;

    public virtual float RotationDegrees { get; set; }
    public Quaternion Rotation => RotationAxes.OnScreen(RotationDegrees);
    public Vector2 Right => Rotation.Right.AsVector2();
    public Vector2 Up => Rotation.Up.AsVector2();

    protected Vector2 GetExtentPoint(Shape2DExtentPoint extentPoint, Vector2 center, Vector2 extents) =>
        GetExtentPoint(extentPoint, center, Right * extents.X, Up * extents.Y);
}
