using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A depth buffer with several samples in each pixel, which shaders can read one by one.</summary>
sealed class DepthSamples : Texture, IDisposable
{
    readonly uint handle = Gpu.Gl.GenTexture();

    public int Count { get; }

    public DepthSamples(int width, int height, int count) : base("depth samples")
    {
        Count = count;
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
        Gpu.Gl.TexImage2DMultisample(Target, (uint)Count, InternalFormat.DepthComponent24, (uint)width, (uint)height,
            fixedsamplelocations: true);
    }

    public void Dispose() => Gpu.Free(Gpu.Kind.Texture, handle);
}
