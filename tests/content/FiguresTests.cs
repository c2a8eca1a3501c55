using System.Numerics;
using System.Text.Json;
using Tovix.Platform;
using Xunit;

namespace Tovix.Content.Tests;

public sealed class FiguresTests
{
    sealed record Figure(FigureModel Model, FigureMeshes Meshes, Transform[] Bones, Humanoid Humanoid, SkinnedRenderer Skin);

    static readonly Dictionary<string, Lazy<Figure>> figures =
        new[] { "tomo", "mira" }.ToDictionary(id => id, id => new Lazy<Figure>(() => Make(id)));

    static Figure Make(string id)
    {
        using var file = JsonDocument.Parse(Output.Data("figure.json"));
        var model = new FigureMaker(file.RootElement, id).Make();
        var meshes = new FigureMeshes(model, model.Parts.Distinct().ToDictionary(p => p, _ => Vector3.One));
        var root = new SceneObject(id);
        var bones = Skeleton.Build(model.Rig, root, helpers: true);
        var skin = new SceneObject("Skin", root.Transform).Add<SkinnedRenderer>(r =>
        {
            r.Mesh = meshes.Skin;
            r.Bones = bones;
        });
        return new(model, meshes, bones, root.Get<Humanoid>()!, skin);
    }

    [Theory, InlineData("tomo", 1.8f), InlineData("mira", 1.68f)]
    public void The_body_is_closed_mirrored_and_as_tall_as_asked(string id, float height)
    {
        var body = figures[id].Value.Model.Body;
        AssertClosed(body.Indices);
        for (var i = 0; i < body.MirrorIndex.Length; i++)
            Assert.True((body.Positions[i] - body.Positions[body.MirrorIndex[i]] * new Vector3(-1, 1, 1)).Length() < 1e-4f);
        Assert.Equal(0, body.Positions.Min(p => p.Y), 0.001f);
        Assert.Equal(height, body.Positions.Max(p => p.Y), 0.001f);
    }

    // The parts are separate meshes, so a border vertex that only one of them keeps would leave a hole.
    [Fact]
    public void Lighter_parts_still_fit_together()
    {
        var meshes = figures["mira"].Value.Meshes;
        for (var level = 0; level < 3; level++)
        {
            var numbers = new Dictionary<Vector3, int>();
            int IndexOf(Vector3 p) => numbers.TryGetValue(p, out var known) ? known : numbers[p] = numbers.Count;
            var parts = new[] { (meshes.Skin, 0), (meshes.Skin, 1), (meshes.Top, 0), (meshes.Bottom, 0) };
            // The teeth are not part of this surface, so use the LODs that omit them.
            var first = level == 0 ? 1 : level;
            AssertClosed([.. parts.SelectMany(p => p.Item1.Parts[p.Item2].Lods[first].Select(c => IndexOf(p.Item1.Positions[c])))]);
        }
    }

    static void AssertClosed(int[] indices)
    {
        var edges = new HashSet<(int, int)>();
        for (var i = 0; i < indices.Length; i++)
            Assert.True(edges.Add((indices[i], indices[i % 3 == 2 ? i - 2 : i + 1])), "two triangles lie on the same side of an edge");
        Assert.DoesNotContain(edges, e => !edges.Contains((e.Item2, e.Item1)));
    }

    public static TheoryData<string> Standing => [.. PosesFile.Read().Poses.Select(p => p.Name).Except(["jumping"])];

    /// <summary>The lowest point of each pose, usually the soles, must touch the ground.</summary>
    [Theory, MemberData(nameof(Standing))]
    public void Poses_touch_the_ground(string name)
    {
        foreach (var figure in figures.Values.Select(f => f.Value))
        {
            figure.Humanoid.Write(PosesFile.Read().Poses.Single(p => p.Name == name).Make());
            figure.Humanoid.Get<Twists>()!.Settle();
            Assert.InRange(figure.Skin.Bake().Positions.Min(p => p.Y), -0.015f, 0.012f);
        }
    }

    [Fact]
    public void The_ends_of_the_bone_tube_are_where_callers_stretch_them()
    {
        var package = new PackageWriter("tube");
        BoneTube.Make(package);
        var mesh = Package.Open(package.ToBytes())!.Load<SceneObject>("ik/Model/TubeModel")!.Get<MeshRenderer>()!.Mesh!;
        Assert.Equal(502, mesh.Positions.Length);
        Assert.All(Enumerable.Range(0, 502), i => Assert.Equal(i < 230 || i == 461 || i >= 462 && i % 2 == 0, mesh.Positions[i].Z > 0.5f));
        Assert.Equal((Vector3.UnitZ, Vector3.Zero), (mesh.Positions[171], mesh.Positions[459]));
    }
}
