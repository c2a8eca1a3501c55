/*
 * Covers the path of image data through textures, pooled render targets, materials, shaders and
 * compute kernels. Tests that touch the GPU run inside Stage.Run, and most write known values, let
 * the GPU work on them and read single pixels back. Shaders are checked by comparing their program
 * with that of Shader.Missing, which stands in for one that did not compile. Render textures go
 * back to a shared pool, so a test releases what it takes.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class DrawingTests
{
    /// <summary>
    /// xUnit creates a new instance for each test, so this runs before every one of them and
    /// AddFrom must accept the same assembly repeatedly.
    /// </summary>
    public DrawingTests() => Shader.AddFrom(typeof(DrawingTests).Assembly);

    [Fact]
    public void An_image_keeps_its_orientation_through_upload_blit_and_PNG() => Stage.Run(() =>
    {
        var corners = new Pixels(2, 2);
        corners[0, 0] = new(1, 0, 0, 1);
        corners[1, 0] = new(0, 1, 0, 1);
        corners[0, 1] = new(0, 0, 1, 1);
        corners[1, 1] = new(1, 1, 1, 0.5f);
        var to = RenderTexture.Take(8, 8, Format.Byte);
        Drawing.Blit(new Texture(corners) { Filter = Filter.Sharp }, to);
        var back = Pixels.Decode(to.Read().ToPng())!;
        // Enlarging 2 by 2 to 8 by 8 with the sharp filter turns each source pixel into a 4 by 4
        // block. Multiplying by 7 picks the outermost pixels, so a flip on any leg of the trip
        // would swap the colours.
        foreach (var (x, y) in new[] { (0, 0), (1, 0), (0, 1), (1, 1) })
            Assert.Equal(corners[x, y], back[x * 7, y * 7]);
        to.Release();
    });

    [Theory]
    [InlineData(0.02, 0.15)]
    [InlineData(0.8, 0.4)]
    [InlineData(3600, 1)]   // the computer slept
    public void The_fine_picture_follows_soon_after_a_movement(double lastRefinementSeconds, double delaySeconds) =>
        Assert.Equal(delaySeconds, Drawing.RefinementDelay(lastRefinementSeconds));

    [Fact]
    public void Uploading_replaces_the_contents_of_the_same_texture() => Stage.Run(() =>
    {
        var texture = new Texture(new Pixels(4, 4));
        var before = texture.Version;
        // The new image differs in size from the old one, and its red of 3 survives only if the
        // upload does not clamp to 1.
        texture.Upload(new Pixels(2, 1, [(Half)3, Half.One, Half.Zero, Half.One, Half.Zero, Half.Zero, Half.Zero, Half.One]), mips: true);
        Assert.True(texture.Version > before);
        Assert.Equal(new Vector4(3, 1, 0, 1), texture.Read()[0, 0]);

        unsafe
        {
            var rows = new byte[8 * 4 * 4];
            rows.AsSpan().Fill(200);
            fixed (byte* from = rows) texture.Write(8, 8, 2, 4, 3, 2, from, 8);
        }
        var read = texture.Read();
        // Four bytes per pixel in rows of 8 make these the pixels (2, 4) and (4, 5), the first and
        // last of the 3 by 2 rectangle written at (2, 4).
        Assert.Equal((200, 200), (read.Bytes[(4 * 8 + 2) * 4], read.Bytes[(5 * 8 + 4) * 4]));
    });

    [Fact]
    public void Render_textures_are_pooled() => Stage.Run(() =>
    {
        var first = RenderTexture.Take(33, 20, Format.Half);
        var handle = first.Handle;
        first.Release();
        // A second release must do nothing. If it put the texture into the pool twice, the two
        // takes below would share one handle.
        first.Release();
        var second = RenderTexture.Take(33, 20, Format.Half);
        var third = RenderTexture.Take(33, 20, Format.Half);
        Assert.Equal(handle, second.Handle);
        Assert.NotEqual(handle, third.Handle);
        // The handle now belongs to second, so the released object must refuse to give it out even
        // though the GPU texture lives on.
        Assert.Throws<ObjectDisposedException>(() => first.Handle);
        foreach (var (w, h) in new[] { (0, 5), (5, 0), (-1, 5), (16385, 5) })
            Assert.Throws<ArgumentOutOfRangeException>(() => RenderTexture.Take(w, h, Format.Byte));
        second.Release();
        third.Release();
    });

    [Fact]
    public void A_GL_error_fails_the_test()
    {
        // The expected message is registered before the run that provokes it.
        LoggedErrors.Expect("GL_INVALID_ENUM");
        Assert.Throws<InvalidOperationException>(() => Stage.Run(() => Gpu.Gl.Enable((Silk.NET.OpenGL.EnableCap)0x7777)));
    }

    [Fact]
    public void Unset_properties_have_the_shader_defaults() => Stage.Run(() =>
    {
        var material = new Material("tests/VALUES");
        // The lookup ignores case, as the material asked for "tests/VALUES".
        Assert.Equal("Tests/Values", material.Shader!.Name);
        Assert.Equal((Queue.Transparent, new Shader.State(1, 2, 0)), (material.Shader.Queue, material.Shader.DrawState));
        Assert.Equal(new Vector4(0.25f, 0.5f, 0.75f, 1), material.Get<Vector4>("_Tone"));
        Assert.Equal(0.5f, material.Get<float>("_Share"));
        Assert.Equal(3, material.Get<int>("_Count"));
        Assert.Equal(2, material.Get<Matrix4x4>("_Turn").M11);
        Assert.Null(material.Get<Texture>("_MainTex"));

        material.Set("_Count", 1.9f);
        material.Set("_Nothing", 7);
        // Reading a float as an integer rounds, so 1.9 gives 2 and not 1. A property the shader
        // does not declare is still stored, and an integer can be read as a float.
        Assert.Equal((2, 7f), (material.Get<int>("_Count"), material.Get<float>("_Nothing")));

        var version = material.Version;
        // Setting an equal value must leave the version alone, so that it signals real changes
        // only.
        material.Set("_Count", 1.9f);
        Assert.Equal(version, material.Version);
        var texture = new Texture(new Pixels(1, 1));
        material.Set("_MainTex", texture);
        texture.Upload(new Pixels(2, 2));
        // The upload came after Set, so the material has to look at its textures' versions and not
        // just count its own changes.
        Assert.Equal(texture.Version, material.Version);
        Assert.Null(Shader.Find("no such shader"));
    });

    [Fact]
    public void Every_shader_compiles() => Stage.Run(() =>
    {
        string[] names =
        [
            "Lit", "Tovix/Toon", "Tovix/Skin", "Tovix/Hair", "Tovix/Lit", "Tovix/Picture", "Tovix/Normal", "Tovix/AIBones", "Tovix/Tube",
            "Custom/Lines", "Custom/Outline", "tovix3/Painting/DepthOutput",
        ];
        foreach (var name in names)
            Assert.NotSame(Shader.Missing.Program, Shader.Find(name)!.Program);
    });

    [Fact]
    public void Optional_shader_features_compile() => Stage.Run(() =>
    {
        // Keywords are passed as one upper-case list separated by commas, so a new member of the
        // enum is included here by itself.
        var allLighting = string.Join(", ", Enum.GetNames<LightKeywords>()).ToUpperInvariant();
        foreach (var name in new[] { "Lit", "DetailedLit", "Tovix/Lit", "Tovix/Skin", "Tovix/Hair" })
            Assert.NotSame(Shader.Missing.Program, Shader.Find(name, allLighting)!.Program);
        Assert.NotSame(Shader.Missing.Program, Shader.Find("Effects/OcclusionComposite", "CHARACTERS, ORTHOGRAPHIC")!.Program);
        Assert.NotSame(Shader.Missing.Program, Shader.Find("Effects/OutlineFind", "SAMPLES 4")!.Program);
    });

    [Fact]
    public void Kernels_cover_the_whole_result() => Stage.Run(() =>
    {
        var kernels = ComputeShader.Load("Tests/Kernels")!;
        var result = RenderTexture.Take(13, 7, Format.Half);
        Assert.Equal(-1, kernels.Kernel("Missing"));
        // Nothing is bound to Result yet, and running must fail rather than write nowhere.
        Assert.Throws<InvalidOperationException>(() => kernels.Run(0));
        kernels.Set("Result", result);
        kernels.Run(kernels.Kernel("Number"));
        // The kernel writes each pixel's position and the size. With groups of 8, for example, 13
        // by 7 does not divide evenly, so the last pixel (12, 6) is reached only if the number of
        // groups is rounded up.
        Assert.Equal(new Vector4(12, 6, 13, 7), result.Read()[12, 6]);

        var source = new Pixels(4, 4);
        source[1, 2] = Vector4.One;
        kernels.Set("src", new Texture(source));
        kernels.Set("shift", 3, 1);
        kernels.Set("factor", 0.5f);
        result.Release();
        result = RenderTexture.Take(13, 7, Format.Half);   // not bound before, as in the first step of a pipeline
        kernels.Set("Result", result);
        kernels.Run(kernels.Kernel("Move"));
        // The white pixel at (1, 2) moves by (3, 1) to (4, 3) and is multiplied by 0.5, while its
        // neighbour stays empty.
        Assert.Equal(new Vector4(0.5f), result.Read()[4, 3]);
        Assert.Equal(Vector4.Zero, result.Read()[5, 3]);

        kernels.Set("src", result);
        // The same texture is now both source and result, which the run must reject.
        Assert.Throws<InvalidOperationException>(() => kernels.Run(0));
        Assert.Throws<ArgumentException>(() => kernels.Set("Result", new Texture()));
        result.Release();
    });
}
