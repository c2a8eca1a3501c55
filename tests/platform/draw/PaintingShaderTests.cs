/*
 * Runs a painting shader over a small rendered scene and checks a few pixels of the outcome.
 * RenderWith draws the scene into one render texture, while BlitFeature passes the finished frame
 * through the shader into a second one, which is read back. Feature and line are registered
 * globally, so they are removed again before the picture is returned.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class PaintingShaderTests
{
    sealed class BlitFeature(string shader, RenderTexture to) : RenderFeature
    {
        readonly Material material = new(shader);
        public override void Draw(CameraFrame frame) => Drawing.Blit(frame.Target, to, material);
    }

    /// <summary>
    /// Renders two cubes (3 and 8 metres away) and an overlay line on a blue background, then applies the shader to the image.
    /// </summary>
    static Pixels RenderWith(string shader)
    {
        Quality.Fixed = Quality.Still;
        var target = RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte);
        var copy = RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte);
        var camera = new SceneObject("camera").Add<Camera>(c =>
        {
            c.Target = target;
            c.Post = true;
            c.Background = new(0, 0, 1, 1);
        });
        foreach (var at in new Vector3[] { new(-1, 0, 3.5f), new(2, 0, 8.5f) })
            new SceneObject("cube") { Transform = { Position = at } }.Add<MeshRenderer>(r =>
            {
                r.Mesh = Shapes.Cube();
                r.Materials = [new Material("Tovix/Normal")];
            });
        var feature = new BlitFeature(shader, copy) { When = When.AfterPost };
        Drawing.Features.Add(feature);
        Drawing.SceneDrawn += Line;
        Stage.Frames(2);
        Drawing.SceneDrawn -= Line;
        Drawing.Features.Remove(feature);
        var picture = copy.Read();
        // Slashes in the shader's name would otherwise be taken for folders.
        picture.Save(shader.Replace('/', '-'));
        camera.Object.DestroyNow();
        target.Release();
        copy.Release();
        return picture;

        static void Line(Camera _)
        {
            Immediate.Use(new Material("Custom/Lines"));
            Immediate.Begin(Primitive.Quads, Space.Screen);
            Immediate.Color(new(1, 0, 0, 1));
            // The quad spans the full width from 0.9 to 1 of the height, which is rows 180 to 199
            // of a picture 200 high. The Line probe at row 190 falls inside it.
            foreach (var (x, y) in new[] { (0f, 0.9f), (0f, 1f), (1f, 1f), (1f, 0.9f) }) Immediate.Vertex(new(x, y, 0));
            Immediate.End();
        }
    }

    /// <summary>
    /// The first two points hit the cubes, the third the bare background and the last the overlay
    /// line.
    /// </summary>
    static (Vector4 Near, Vector4 Far, Vector4 Empty, Vector4 Line) Probe(Pixels p) => (p[100, 100], p[201, 100], p[160, 20], p[160, 190]);

    [Fact]
    public void Depth_output_distinguishes_near_far_and_background() => Stage.Run(() =>
    {
        var probes = Probe(RenderWith("tovix3/Painting/DepthOutput"));
        Assert.InRange(probes.Near.X, 0.9f, 1);
        Assert.InRange(probes.Far.X, 0.05f, 0.3f);
        // The line was drawn in pure red, so a zero here shows that the output comes from depth
        // and that the overlay counts as background.
        Assert.Equal((0f, 0f), (probes.Empty.X, probes.Line.X));
    });
}
