using System.Numerics;

namespace Tovix.Platform;

/// <summary>Text on a plane in the scene: centred on its object, read by whoever looks along its +Z, and from behind in mirror writing.</summary>
public sealed class TextRenderer : Renderer
{
    const int LinePx = 64;   // sharp as long as a line is not taller than that on the screen

    static readonly Mesh quad = Shapes.Quad();
    string text = "";
    float size = 0.1f;
    Vector4 color = Vector4.One;
    Texture? picture;   // of the text; none until it is needed, or when there is nothing to read

    public TextRenderer() => Materials = [new Material("Tovix/Picture", "text")];

    [Template] public string Text { get => text; set { if (text != value) { (text, picture) = (value, null); Touch(); } } }
    /// <summary>The height of the letters in metres; lines stand 1.2 times as far apart.</summary>
    [Template] public float Size { get => size; set { if (size != value) { size = value; Touch(); } } }
    [Template] public Vector4 Color { get => color; set { if (color != value) { color = value; Touch(); } } }

    /// <summary>Width and height in metres on its plane, before its object stretches it; zero when there is nothing to read.</summary>
    public Vector2 Extent => string.IsNullOrWhiteSpace(text) ? Vector2.Zero : new Vector2((picture ??= Paint()).Width, picture.Height) * size / LinePx;

    public override Bounds WorldBounds => string.IsNullOrWhiteSpace(text) ? Bounds.Empty : quad.Bounds.Transformed(QuadToWorld);

    Matrix4x4 QuadToWorld
    {
        get
        {
            var extent = Extent;
            return Matrix4x4.CreateScale(extent.X, extent.Y, 1) * Transform.LocalToWorld;
        }
    }

    internal override void Collect(in ViewPoint from, List<DrawItem> to)
    {
        if (string.IsNullOrWhiteSpace(text)) return;
        var quadToWorld = QuadToWorld;
        Overrides.Set("_MainTex", picture);
        Overrides.Set("_Color", color);
        Collect(quad, quadToWorld, level: 0, mirrored: false, to);
    }

    Texture Paint()
    {
        var texture = TextPainter.ToTexture(text, LinePx, Vector4.One);
        texture.Wrap = Wrap.Clamp;
        return texture;
    }
}
