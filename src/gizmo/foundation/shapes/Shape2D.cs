namespace Zarn;

/// <summary>A shape in a camera's pixels, with Y up. It draws at once, with the material that the caller has bound.</summary>
public abstract class Shape2D
{
    public abstract void RenderArea(Camera camera);
    public abstract void RenderBorder(Camera camera);
    public abstract bool ContainsPoint(Vector2 point);
    public abstract Rect GetEncapsulatingRect();
}
