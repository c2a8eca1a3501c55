using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>The pictures that lights throw, side by side in one texture so that a shader can choose by the light's number.</summary>
sealed class Cookies
{
    const int Size = 256;

    readonly (Texture? Picture, long Version)[] layers = new (Texture?, long)[LightBlock.MaxLights];
    BufferTexture? texture;

    public Texture? Texture => texture;

    public void Put(int light, Texture picture)
    {
        if (layers[light] == (picture, picture.Version)) return;
        texture ??= new(Size, Size, SizedInternalFormat.Rgba8, "cookies", layers.Length, Wrap.Repeat);
        var scaled = RenderTexture.Take(Size, Size, Format.Byte, "cookie");
        Blitter.Run(picture, scaled);
        Gpu.Gl.CopyImageSubData(scaled.Handle, CopyImageSubDataTarget.Texture2D, 0, 0, 0, 0,
            texture.Handle, CopyImageSubDataTarget.Texture2DArray, 0, 0, 0, light, Size, Size, 1);
        scaled.Release();
        layers[light] = (picture, picture.Version);
    }
}
