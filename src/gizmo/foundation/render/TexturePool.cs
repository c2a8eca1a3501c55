namespace Zarn;

/// <summary>The scene gizmo's labels: white text on a transparent ground, to be tinted.</summary>
public sealed class TexturePool : Singleton<TexturePool>
{
    public TexturePool()
    {
        AddLetter(nameof(XAxisLabel), "X");
        AddLetter(nameof(YAxisLabel), "Y");
        AddLetter(nameof(ZAxisLabel), "Z");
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

    // Square, because a letter is drawn on a square quad.
    static void AddLetter(string name, string letter) => Resources.Add("Textures/" + name, () =>
    {
        const int SidePx = 20;
        var glyph = TextPainter.ToPixels(letter, SidePx, Vector4.One);
        var square = new Pixels(SidePx, SidePx);
        for (var y = 0; y < SidePx; y++)
            for (var x = 0; x < SidePx; x++)
                square[x, y] = glyph[Centred(x, glyph.Width), Centred(y, glyph.Height)];
        return new Texture(square, mips: true, name: letter);

        // The glyph's picture has a transparent border, which is repeated as needed.
        static int Centred(int index, int length) => Math.Clamp(index + (length - SidePx) / 2, 0, length - 1);
    });

    static Texture? Load(string name) => Resources.Load<Texture>("Textures/" + name);
}
