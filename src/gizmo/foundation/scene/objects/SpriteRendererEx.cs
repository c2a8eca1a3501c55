/*
 * Measures a sprite through the box around its outline and looks up the texture's opacity under a
 * world point. A renderer without a sprite has the default box.
 */
namespace Zarn;

public static class SpriteRendererEx
{
    public static AABB GetModelSpaceAABB(this SpriteRenderer renderer) => renderer.Sprite is { } sprite ? new(sprite.Vertices) : default;
    public static Vector3 GetModelSpaceSize(this SpriteRenderer renderer) => renderer.GetModelSpaceAABB().Size;

    public static Vector3 GetWorldCenterPoint(this SpriteRenderer renderer) =>
        renderer.Transform.ToWorld(renderer.GetModelSpaceAABB().Center);

    /// <summary>Tests the pixel straight behind or in front of the point. This reads the texture back, which is slow.</summary>
    public static bool IsPixelFullyTransparent(this SpriteRenderer renderer, Vector3 worldPoint)
    {
        // Without a sprite or texture there is nothing to hit, so the answer is transparent.
        if (renderer.Sprite is not { Texture: { } texture } sprite) return true;
        var point = renderer.Transform.ToLocal(worldPoint) with { Z = 0 };
        var box = renderer.GetModelSpaceAABB();
        if (!box.ToBounds().Contains(point)) return true;
        // The added half makes the cast to int round to the nearest pixel: 0.5 m from the box's
        // left edge, at 100 pixels per unit and an offset of 10, gives 60.5 and so column 60.
        var pixel = (point - box.Min).AsVector2() * sprite.PixelsPerUnit + sprite.TextureRectOffset + new Vector2(0.5f);
        return texture.Read()[Math.Clamp((int)pixel.X, 0, texture.Width - 1), Math.Clamp((int)pixel.Y, 0, texture.Height - 1)].W <= 0.001f;
    }
}
