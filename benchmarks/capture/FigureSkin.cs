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

    /// <summary>How far a hand is inside the trunk or the legs, or, if it is not, minus the distance.</summary>
    public static float Depth(ArchiveActor actor, HumanBone hand)
    {
        var figure = actor.rig.Figure;
        HumanBone[] besides = [HumanBone.LeftShoulder, HumanBone.RightShoulder, HumanBone.Neck];
        var others = Array.ConvertAll(besides, bone => figure.Bone(bone)!);
        // The bones that twist an arm lie beside it in the hierarchy.
        var surface = Skin(actor, bone => !bone.Object.Name.Contains("Arm") && !others.Any(other => bone == other || bone.IsBelow(other)))
            .ToArray();
        return Below(actor, hand).AsParallel().Max(point =>
        {
            var nearest = surface.MinBy(to => Vector3.DistanceSquared(point, to.Position));
            var offset = nearest.Position - point;
            // A point that is not straight below its nearest vertex lies beyond an open end of the surface.
            return Vector3.Dot(offset, nearest.Normal) > 0.8f * offset.Length() ? offset.Length() : -offset.Length();
        });
    }

    static Vector3[] Below(ArchiveActor actor, HumanBone part)
    {
        var root = actor.rig.Figure.Bone(part)!;
        return [.. Points(actor, bone => bone == root || bone.IsBelow(root))];
    }

    static bool IsBelow(this Transform bone, Transform root) =>
        bone.Parent is { } parent && (parent == root || parent.IsBelow(root));

    /// <summary>The vertices that follow mostly these bones.</summary>
    static IEnumerable<Vector3> Points(ArchiveActor actor, Func<Transform, bool> isPart) =>
        Skin(actor, isPart).Select(static point => point.Position);

    static IEnumerable<(Vector3 Position, Vector3 Normal)> Skin(ArchiveActor actor, Func<Transform, bool> isPart)
    {
        foreach (var renderer in actor.rig.Figure.Object.AllBelow<SkinnedRenderer>())
        {
            if (renderer is not { Posed: { } posed, Mesh.Skin: { } skin }) continue;
            var isBoneOfPart = Array.ConvertAll(renderer.Bones, bone => isPart(bone));
            for (var i = 0; i < posed.Positions.Length; i++)
                if (isBoneOfPart[skin.Bones[i * 4]]) yield return (posed.Positions[i], posed.Normals[i]);
        }
    }
}
