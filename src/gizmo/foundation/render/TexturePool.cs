namespace Zarn;

/// <summary>The scene gizmo's labels: white text on a transparent ground, to be tinted.</summary>
public sealed class TexturePool : Singleton<TexturePool>
{
    public TexturePool()
    {
        AddLabel(nameof(XAxisLabel), "x", 32);
        AddLabel(nameof(YAxisLabel), "y", 32);
        AddLabel(nameof(ZAxisLabel), "z", 32);
        AddLabel(nameof(CamPerspMode), "Persp", 14);
        AddLabel(nameof(CamOrthoMode), "Ortho", 14);
    }

    public Texture? XAxisLabel => Load(nameof(XAxisLabel));
    public Texture? YAxisLabel => Load(nameof(YAxisLabel));
    public Texture? ZAxisLabel => Load(nameof(ZAxisLabel));
    public Texture? CamPerspMode => Load(nameof(CamPerspMode));
    public Texture? CamOrthoMode => Load(nameof(CamOrthoMode));

    static void AddLabel(string name, string text, float size) =>
        Resources.Add("Textures/" + name, () => TextPainter.ToTexture(text, size, Vector4.One));

    static Texture? Load(string name) => Resources.Load<Texture>("Textures/" + name);
}
