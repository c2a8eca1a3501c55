using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class PaintingShaderTests
{
    sealed class Copy(string shader, RenderTexture to) : RenderFeature
    {
        readonly Material material = new(shader);
        public override void Draw(CameraFrame f) => Drawing.Blit(f.Target, to, material);
    }

    /// <summary>Two cubes, 3 and 8 metres away, a line over the scene, before a blue background; through a shader after the effects.</summary>
    static Pixels Through(string shader)
    {
        Quality.Fixed = Quality.Still;
        var (target, copy) = (RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte), RenderTexture.Take(Stage.Width, Stage.Height, Format.Byte));
        var camera = new SceneObject("camera").Add<Camera>(c => (c.Target, c.Post, c.Background) = (target, true, new(0, 0, 1, 1)));
        foreach (var at in new Vector3[] { new(-1, 0, 3.5f), new(2, 0, 8.5f) })
            new SceneObject("cube") { Transform = { Position = at } }.Add<MeshRenderer>(r => (r.Mesh, r.Materials) = (Shapes.Cube(), [new Material("Tovix/Normal")]));
        var feature = new Copy(shader, copy) { When = When.AfterPost };
        Drawing.Features.Add(feature);
        Drawing.SceneDrawn += Line;
        Stage.Frames(2);
        Drawing.SceneDrawn -= Line;
        Drawing.Features.Remove(feature);
        var picture = copy.Read();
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
            foreach (var (x, y) in new[] { (0f, 0.9f), (0f, 1f), (1f, 1f), (1f, 0.9f) }) Immediate.Vertex(new(x, y, 0));
            Immediate.End();
        }
    }

    static (Vector4 Near, Vector4 Far, Vector4 Nothing, Vector4 Line) Look(Pixels p) => (p[100, 100], p[201, 100], p[160, 20], p[160, 190]);

    [Fact]
    public void The_cut_leaves_things_and_overlays() => Stage.Run(() =>
    {
        var seen = Look(Through("tovix3/Painting/DepthCut"));
        Assert.Equal((1f, 1f, 0f), (seen.Near.W, seen.Far.W, seen.Nothing.W));
        Assert.Equal(new Vector4(1, 0, 0, 1), seen.Line);
    });

    [Fact]
    public void Depth_tells_near_from_far_and_from_nothing() => Stage.Run(() =>
    {
        var seen = Look(Through("tovix3/Painting/DepthOutput"));
        Assert.InRange(seen.Near.X, 0.9f, 1);
        Assert.InRange(seen.Far.X, 0.05f, 0.3f);
        Assert.Equal((0f, 0f), (seen.Nothing.X, seen.Line.X));
    });
}
