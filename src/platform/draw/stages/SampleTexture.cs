using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A buffer with several samples in each pixel, which shaders can read one by one.</summary>
sealed class SampleTexture : Texture, IDisposable
{
    readonly uint handle = Gpu.Gl.GenTexture();
    readonly InternalFormat format;

    public int Count { get; }

    public SampleTexture(int width, int height, int count, InternalFormat format, string name) : base(name)
    {
        Count = count;
        this.format = format;
        Resize(width, height);
        Gpu.Label(ObjectIdentifier.Texture, handle, Name);
    }

    internal override uint Handle => handle;
    internal override TextureTarget Target => TextureTarget.Texture2DMultisample;

    public void Resize(int width, int height)
    {
        Width = width;
        Height = height;
        Gpu.Gl.BindTexture(Target, handle);
        // Renderbuffers in the same framebuffer have fixed sample locations, too.
        Gpu.Gl.TexImage2DMultisample(Target, (uint)Count, format, (uint)width, (uint)height, fixedsamplelocations: true);
    }

    public void Dispose() => Gpu.Free(Gpu.Kind.Texture, handle);
}
