/*
 * Keeps a blurred sky on the GPU as a cube map with five mip levels. The first Fill creates the
 * texture, and later ones overwrite it in place. Before the first, the handle is 0 and the
 * gradient is zero.
 */
using System.Numerics;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>A small prefiltered environment cube map. Each mip level is blurred for a rougher surface.</summary>
sealed class ReflectionCube : Texture
{
    public const int Levels = 5;
    public const int Size = 32;

    uint handle;

    /// <inheritdoc cref="BlurredSky.Gradient"/>
    public Vector4[] Gradient { get; private set; } = new Vector4[3];

    public ReflectionCube() : base("reflections") { }

    internal override TextureTarget Target => TextureTarget.TextureCubeMap;
    internal override uint Handle => handle;

    public unsafe void Fill(BlurredSky sky)
    {
        Gradient = sky.Gradient;
        var gl = Gpu.Gl;
        if (handle == 0)
        {
            handle = gl.GenTexture();
            gl.BindTexture(Target, handle);
            Gpu.Label(ObjectIdentifier.Texture, handle, Name);
            // This storage cannot be resized, so later calls only replace its texels.
            gl.TexStorage2D(Target, Levels, SizedInternalFormat.Rgba16f, Size, Size);
            SetSampler(gl, Target, Filter.Smooth, Wrap.Clamp, Levels);
            // Without filtering across face edges, the small blurred levels would show seams.
            gl.Enable(EnableCap.TextureCubeMapSeamless);
        }
        else gl.BindTexture(Target, handle);

        for (var level = 0; level < Levels; level++)
        {
            var size = (uint)(Size >> level);
            // Faces are ordered by level, then side: level 2, side 3 is face 15, with 8 by 8
            // texels.
            for (var side = 0; side < 6; side++)
                fixed (Vector4* from = sky.Faces[level * 6 + side])
                    gl.TexSubImage2D(TextureTarget.TextureCubeMapPositiveX + side, level, 0, 0, size, size, PixelFormat.Rgba,
                        PixelType.Float, from);
        }
        Touch();
    }

    ~ReflectionCube() => Gpu.Free(Gpu.Kind.Texture, handle);
}
