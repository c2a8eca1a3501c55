namespace Tovix.Platform;

/// <summary>The materials of the effects, one for each file and set of words: nothing is compiled before it is needed.</summary>
static class Pass
{
    static readonly Dictionary<(string Name, string Words), Material> all = [];

    /// <summary>For orthographic cameras the passes that read depth are others.</summary>
    public static bool Flat { get; set; }

    public static Material Of(string name, string words = "")
    {
        if (Flat) words += words == "" ? "FLAT" : ", FLAT";
        if (all.TryGetValue((name, words), out var material)) return material;
        return all[(name, words)] = new Material(Shader.Find("Effects/" + name, words), name);
    }

    /// <summary>Into a new texture.</summary>
    public static RenderTexture Draw(Texture from, int width, int height, Material with, Format format = Format.Half)
    {
        var to = RenderTexture.Take(Math.Max(1, width), Math.Max(1, height), format, with.Name);
        Blitter.Run(from, to, with);
        return to;
    }
}
