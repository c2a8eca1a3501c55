using System.Numerics;

namespace Tovix.Platform;

/// <summary>Text on a plane in the scene, centred on its object and facing against its +Z.</summary>
public sealed class TextRenderer : Renderer
{
    string text = "";
    float size = 0.1f;
    Vector4 color = Vector4.One;

    [Template] public string Text { get => text; set { if (text != value) { text = value; Touch(); } } }
    /// <summary>The height of a line in metres.</summary>
    [Template] public float Size { get => size; set { if (size != value) { size = value; Touch(); } } }
    [Template] public Vector4 Color { get => color; set { if (color != value) { color = value; Touch(); } } }

    public override Bounds WorldBounds => Bounds.Empty;

    internal override void Collect(in ViewPoint from, List<DrawItem> to) { }
}
