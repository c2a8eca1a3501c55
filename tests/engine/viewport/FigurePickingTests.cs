using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using Zarn;

namespace Tovix.Tests;

/// <summary>The toolkit's own mesh picking on a built-in figure, which its test project does not have.</summary>
public sealed class FigurePickingTests : EngineTest
{
    [Fact]
    public void Picks_from_8_metres_agree_with_the_skin_colliders_down_to_the_fingers() => Run(() =>
    {
        var figure = TovixAsset.LoadFromFile(Path.Combine(Paths.Program, "library", "ch/movable/mira.txb"))!.GetModelResource()!.Copy();
        figure.Transform.Position = new(1, 0, 2);
        figure.Transform.Euler = new(0, 130, 0);
        var skins = figure.AllBelow<SkinnedRenderer>().ConvertAll(skin => skin.Add<SkinCollider>());
        var bones = figure.AllBelow<Transform>();
        var fingers = bones.FindAll(bone => bone.Object.Name.Contains("Index") || bone.Object.Name.Contains("Thumb"));
        var tree = new SceneTree();
        var random = new Random(3);

        foreach (var (targets, spread) in new[] { (bones, 0.1f), (fingers, 0.015f) })
        {
            var hits = 0;
            for (var i = 0; i < 300; i++)
            {
                var direction = Vector3.Normalize(Jitter());
                var ray = new Ray(targets[random.Next(targets.Count)].Position + Jitter() * spread - direction * 8, direction);
                var expected = skins.Min(skin => Physics.Ray(ray, skin, out var hit) ? hit.Distance : float.PositiveInfinity);
                var picked = skins.Min(skin => tree.RaycastMeshObject(ray, skin.Object)?.HitEnter ?? float.PositiveInfinity);
                Assert.Equal(expected, picked, 1e-3f);
                if (float.IsFinite(picked)) hits++;
            }
            Assert.InRange(hits, 100, 290);
        }

        Vector3 Jitter() => new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 2 - Vector3.One;
    });
}
