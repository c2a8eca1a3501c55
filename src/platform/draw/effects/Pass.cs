namespace Tovix.Platform;

/// <summary>Caches the materials of the effect passes, one per shader and keyword set, so that variants compile on demand.</summary>
static class Pass
{
    static readonly Dictionary<(string Name, string Keywords, bool Orthographic), Material> materials = [];

    /// <summary>Selects the shader variants that read depth from an orthographic camera.</summary>
    public static bool Orthographic { get; set; }

    public static Material Of(string name, string keywords = "")
    {
        var key = (name, keywords, Orthographic);
        if (materials.TryGetValue(key, out var material)) return material;
        if (Orthographic) keywords += keywords == "" ? "ORTHOGRAPHIC" : ", ORTHOGRAPHIC";
        return materials[key] = new Material(Shader.Find("Effects/" + name, keywords), name);
    }

    /// <summary>Runs a pass into a new render texture, which the caller must release.</summary>
    public static RenderTexture Draw(Texture from, int width, int height, Material with, Format format = Format.Half)
    {
        var to = RenderTexture.TakeScratch(Math.Max(1, width), Math.Max(1, height), format);
        Blitter.Run(from, to, with);
        return to;
    }
}
