namespace Tovix.Platform;

partial class Drawing
{
    /// <summary>Copies a texture into a render target, scaled to fit. An optional material receives the source as _MainTex.</summary>
    public static void Blit(Texture from, RenderTexture to, Material? with = null)
    {
        if (from is RenderTexture { IsInWindow: true }) TakeFromWindow();
        Blitter.Run(from, to, with);
    }
}
