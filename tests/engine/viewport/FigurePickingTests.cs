using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;
using Zarn;

namespace Tovix.Tests;

/// <summary>The toolkit's own mesh picking on a built-in figure, which its test project does not have.</summary>
public sealed class FigurePickingTests : EngineTest
{
    [Theory]
    [InlineData(false), InlineData(true)]
    public void Picks_from_8_metres_agree_with_the_skin_colliders_down_to_the_fingers(bool isPosed) => Run(() =>
    {
        var figure = TovixAsset.LoadFromFile(Path.Combine(Paths.Program, "library", "ch/movable/mira.txb"))!.GetModelResource()!.Copy();
        figure.Transform.Position = new(1, 0, 2);
        figure.Transform.Euler = new(0, 130, 0);
        var skins = figure.AllBelow<SkinnedRenderer>().ConvertAll(skin => skin.Add<SkinCollider>());
        var bones = figure.AllBelow<Transform>();
        var fingers = bones.FindAll(bone => bone.Object.Name.Contains("Index") || bone.Object.Name.Contains("Thumb"));
        var tree = new SceneTree();
        var random = new Random(3);
        var hitBuffer = new List<WorldObjectRayHit>();
        foreach (var skin in skins) tree.RegisterObject(skin.Object);
        if (isPosed) Pose(skins[0].Get<SkinnedRenderer>()!.Bones);
        new SceneObject("witness").Add<Camera>().Transform.Position = new(0, 1, -10);   // only what a camera has seen is picked
        Frames(2);

        foreach (var (targets, spread) in new[] { (bones, 0.1f), (fingers, 0.015f) })
        {
            var hits = 0;
            for (var i = 0; i < 300; i++)
            {
                var direction = Vector3.Normalize(Jitter());
                var ray = new Ray(targets[random.Next(targets.Count)].Position + Jitter() * spread - direction * 8, direction);
                // Rounding decides whether a ray along an edge hits. Then one that passes 10 µm beside it has to agree.
                var nearby = new[] { 0, 1e-5f, -1e-5f }.Select(by => ray with { Origin = ray.Origin + new Vector3(by) });
                var distances = nearby.Select(Measure).ToArray();
                Assert.Contains(distances, d => d.All(distance => distance == d[0] || MathF.Abs(distance - d[0]) < 1e-3f));
                if (float.IsFinite(distances[0][0])) hits++;
            }
            Assert.InRange(hits, 100, 290);
        }

        float[] Measure(Ray ray)
        {
            tree.RaycastAll(ray, SceneRaycastPrecision.BestFit, hitBuffer);
            var picked = hitBuffer.Min(hit => (float?)hit.HitEnter) ?? float.PositiveInfinity;
            var expected = skins.Min(skin => Physics.Ray(ray, skin, out var hit) ? hit.Distance : float.PositiveInfinity);
            return isPosed ? [expected, picked] : [expected, picked, skins.Min(skin => PickBindPose(ray, skin.Object))];
        }

        Vector3 Jitter() => new Vector3(random.NextSingle(), random.NextSingle(), random.NextSingle()) * 2 - Vector3.One;
    });

    /// <summary>Bends every joint, and carries the figure out of the bounds of its bind pose.</summary>
    static void Pose(Transform[] bones)
    {
        foreach (var bone in bones) bone.Turn(Vector3.UnitZ, 15);
        bones.First(bone => !bones.Contains(bone.Parent)).Position += new Vector3(3, 0, 0);
    }

    /// <summary>Uses the triangle tree, as a mesh without bones would.</summary>
    static float PickBindPose(Ray ray, SceneObject item) =>
        ZarnMeshDb.Get.GetRTMesh(item.GetMesh())!.Raycast(ray, item.Transform.LocalToWorld)?.HitEnter ?? float.PositiveInfinity;
}
