using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>An internal texture of any format, which the renderer draws into and shaders sample.</summary>
sealed class BufferTexture : Texture, IDisposable
{
    readonly SizedInternalFormat format;
    readonly int layers;
    uint handle;

    /// <summary>Creates a 2D texture, or an array texture if <paramref name="layers"/> is not 0.</summary>
    public BufferTexture(int width, int height, SizedInternalFormat format, string name, int layers = 0, Wrap wrap = Wrap.Clamp)
        : base(name)
    {
        Width = width;
        Height = height;
        this.format = format;
        this.layers = layers;
        var gl = Gpu.Gl;
        handle = gl.GenTexture();
        gl.BindTexture(Target, handle);
        Gpu.Label(ObjectIdentifier.Texture, handle, name);
        if (layers == 0) gl.TexStorage2D(Target, 1, format, (uint)width, (uint)height);
        else gl.TexStorage3D(Target, 1, format, (uint)width, (uint)height, (uint)layers);
        SetSampler(gl, Target, Filter.Smooth, wrap, 1);
    }

    // A second view of the same texels, with a sampler of its own.
    BufferTexture(BufferTexture source) : base(source.Name + " depths")
    {
        Width = source.Width;
        Height = source.Height;
        format = source.format;
        var gl = Gpu.Gl;
        handle = gl.GenTexture();
        gl.TextureView(handle, Target, source.handle, format, 0, 1, 0, 1);
        gl.BindTexture(Target, handle);
        SetSampler(gl, Target, Filter.Sharp, Wrap.Clamp, 1);
    }

    /// <summary>The depths of a 2D shadow map, for shaders that read instead of comparing them.</summary>
    public BufferTexture? Depths { get; private set; }

    internal override uint Handle => handle;
    internal override TextureTarget Target => layers == 0 ? TextureTarget.Texture2D : TextureTarget.Texture2DArray;

    /// <summary>
    /// Enables depth comparison for shadow sampling. Everything outside an array texture counts as lit. A 2D texture continues its
    /// outermost texels instead, which a software renderer samples faster, so these have to stay lit.
    /// </summary>
    public BufferTexture AsShadowMap()
    {
        var gl = Gpu.Gl;
        gl.BindTexture(Target, handle);
        gl.TexParameter(Target, TextureParameterName.TextureCompareMode, (int)TextureCompareMode.CompareRefToTexture);
        gl.TexParameter(Target, TextureParameterName.TextureCompareFunc, (int)DepthFunction.Lequal);
        if (layers == 0)
        {
            Depths = new(this);
            return this;
        }
        gl.TexParameter(Target, TextureParameterName.TextureWrapS, (int)TextureWrapMode.ClampToBorder);
        gl.TexParameter(Target, TextureParameterName.TextureWrapT, (int)TextureWrapMode.ClampToBorder);
        gl.TexParameter(Target, TextureParameterName.TextureBorderColor, [1f, 1f, 1f, 1f]);
        return this;
    }

    public void Dispose()
    {
        Depths?.Dispose();
        Gpu.Free(Gpu.Kind.Texture, handle);
        handle = 0;
        GC.SuppressFinalize(this);
    }

    ~BufferTexture() => Gpu.Free(Gpu.Kind.Texture, handle);
}
