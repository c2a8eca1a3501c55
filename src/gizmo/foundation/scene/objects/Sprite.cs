namespace Zarn;

/// <summary>A flat picture with an outline in the XY plane, in metres.</summary>
public sealed record Sprite(IReadOnlyList<Vector2> Vertices, Texture? Texture = null, float PixelsPerUnit = 100)
{
    /// <summary>The texture's pixel that lies at the lower left corner of the outline's bounds.</summary>
    public Vector2 TextureRectOffset { get; init; }
}

/// <summary>Makes its object a sprite for bounds, picking and snapping. It only holds the data and draws nothing.</summary>
public sealed class SpriteRenderer : Component
{
    [Template] public Sprite? Sprite { get; set; }
}
