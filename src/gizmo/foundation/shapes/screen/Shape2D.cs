namespace Zarn;

/// <summary>A shape in a camera's pixels, with Y up. It draws at once, with the material that the caller has bound.</summary>
public abstract class Shape2D
{
    public abstract void RenderArea(Camera camera);
    public abstract void RenderBorder(Camera camera);
    public abstract bool ContainsPoint(Vector2 point);
    public abstract Rect GetEncapsulatingRect();

    protected static Vector2 GetExtentPoint(Shape2DExtentPoint extentPoint, Vector2 center, Vector2 toRight, Vector2 toTop) =>
        extentPoint switch
        {
            Shape2DExtentPoint.Left => center - toRight,
            Shape2DExtentPoint.Top => center + toTop,
            Shape2DExtentPoint.Right => center + toRight,
            Shape2DExtentPoint.Bottom => center - toTop,
            _ => Vector2.Zero,
        };
}
