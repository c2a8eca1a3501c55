using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Benchmarks;

/// <summary>Measures the skin of a figure in its current pose, in metres.</summary>
static class FigureSkin
{
    public static float LowestY(ArchiveActor actor) => Points(actor, static _ => true).Min(static point => point.Y);

    /// <summary>The smallest distance between what follows one bone and what follows another.</summary>
    public static float Gap(ArchiveActor actor, HumanBone part, HumanBone other)
    {
        var surface = Below(actor, other);
        return Below(actor, part).AsParallel().Min(point => surface.Min(to => Vector3.Distance(point, to)));
    }

    static Vector3[] Below(ArchiveActor actor, HumanBone part)
    {
        var root = actor.rig.Figure.Bone(part)!;
        return [.. Points(actor, bone => bone == root || bone.IsBelow(root))];
    }

    static bool IsBelow(this Transform bone, Transform root) =>
        bone.Parent is { } parent && (parent == root || parent.IsBelow(root));

    /// <summary>The vertices that follow mostly these bones.</summary>
    static IEnumerable<Vector3> Points(ArchiveActor actor, Func<Transform, bool> isPart)
    {
        foreach (var renderer in actor.rig.Figure.Object.AllBelow<SkinnedRenderer>())
        {
            if (renderer is not { Posed: { } posed, Mesh.Skin: { } skin }) continue;
            var isBoneOfPart = Array.ConvertAll(renderer.Bones, bone => isPart(bone));
            for (var i = 0; i < posed.Positions.Length; i++)
                if (isBoneOfPart[skin.Bones[i * 4]]) yield return posed.Positions[i];
        }
    }
}
