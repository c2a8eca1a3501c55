/*
 * Checks the debug labels and groups seen in a frame capture, and the replacement of built-in
 * shaders by files from a folder. The first test reads labels and the group depth back from
 * OpenGL. The second blits white through one material before, during and after the switch, and the
 * colour tells which source was in use.
 */
using System.Numerics;
using Silk.NET.OpenGL;
using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>What helps people who work on the renderer: readable frame captures, and shaders that follow their files.</summary>
public class GraphicsToolsTests
{
    [Fact]
    public void A_frame_capture_shows_names_and_steps() => Stage.Run(() =>
    {
        // The name is longer than the 256 characters that Label reads, so only its start is
        // compared.
        var texture = new Texture(new Pixels(2, 2), name: "丝绸 " + new string('x', 400));
        Assert.StartsWith("丝绸 xxx", Label(ObjectIdentifier.Texture, texture.Handle));
        var target = RenderTexture.Take(8, 8, Format.Byte, "poster");
        Assert.Equal("poster", Label(ObjectIdentifier.Texture, target.Handle));
        target.Release();

        var depth = 0;
        var camera = new SceneObject("camera").Add<Camera>();
        // The depth has to be read inside the callback, because the groups are closed again once
        // drawing ends, as the check for 1 below shows.
        camera.Guides += _ => depth = Gpu.Gl.GetInteger(GLEnum.DebugGroupStackDepth);
        Stage.Frames();
        Loop.Step(1);   // A still picture follows, whose overlays are drawn at once.
        Assert.Equal(3, depth);   // the driver's own, the camera's and that of its overlays
        Assert.Equal(1, Gpu.Gl.GetInteger(GLEnum.DebugGroupStackDepth));

        static string Label(ObjectIdentifier kind, uint handle)
        {
            Gpu.Gl.GetObjectLabel(kind, handle, 256, out _, out string label);
            return label;
        }
    });

    [Fact]
    public void Shaders_follow_the_files_of_a_source_folder() => Stage.Run(() =>
    {
        var folder = Directory.CreateTempSubdirectory("tovix-shaders").FullName;
        var target = RenderTexture.Take(4, 4, Format.Byte);
        var white = new Material("Blit");
        try
        {
            Assert.Equal(Vector4.One, Blitted());
            Files.Write(Path.Combine(folder, "platform/draw/shaders/Blit.glsl"), """
                #ifdef VERTEX
                void main() { gl_Position = vec4(uv * 2 - 1, 0, 1); }
                #else
                void main() { emit(vec4(1, 0, 0, 1)); }
                #endif
                """);
            Shader.ReadFrom(folder);
            // The material was created before the switch, so red proves that existing materials
            // pick up the new source.
            Assert.Equal(new(1, 0, 0, 1), Blitted());
        }
        finally
        {
            // The shader source is shared by all tests, so it must be reset even when an assertion
            // fails, and before the folder disappears.
            Shader.ReadFrom(null);
            Directory.Delete(folder, recursive: true);
        }
        Assert.Equal(Vector4.One, Blitted());
        target.Release();

        Vector4 Blitted()
        {
            Drawing.Blit(Texture.White, target, white);
            return target.Read()[0, 0];
        }
    });
}
