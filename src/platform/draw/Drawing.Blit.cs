namespace Tovix.Platform;

partial class Drawing
{
    /// <summary>Fills the picture <paramref name="to"/> from another, scaled, through a material that reads it as _MainTex.</summary>
    public static void Blit(Texture from, RenderTexture to, Material? with = null) => Blitter.Run(from, to, with);
}
