using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>The lights' cookie textures, stored as layers of one array texture so that shaders can index them by light.</summary>
sealed class Cookies
{
    const int Size = 256;

    readonly (Texture? Source, long Version)[] layers = new (Texture?, long)[LightBlock.MaxLights];
    BufferTexture? texture;

    public Texture? Texture => texture;

    public void Put(int light, Texture source)
    {
        if (layers[light] == (source, source.Version)) return;
        texture ??= new(Size, Size, SizedInternalFormat.Rgba8, "cookies", layers.Length, Wrap.Repeat);
        var scaled = RenderTexture.Take(Size, Size, Format.Byte, "cookie");
        Blitter.Run(source, scaled);
        Gpu.Gl.CopyImageSubData(scaled.Handle, CopyImageSubDataTarget.Texture2D, 0, 0, 0, 0,
            texture.Handle, CopyImageSubDataTarget.Texture2DArray, 0, 0, 0, light, Size, Size, 1);
        scaled.Release();
        layers[light] = (source, source.Version);
    }
}
