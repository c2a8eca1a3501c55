using System.Numerics;

namespace Tovix.Platform;

/// <summary>The pose that some folds belong to: how the bones that move the clothes are turned, and where all others are.</summary>
sealed class FoldedPose
{
    const float SameMetres = 1e-4f;
    const float SameRadians = 1e-3f;

    readonly Transform[] bones;
    readonly HashSet<int>[] turning;
    readonly Quaternion[] turns;
    readonly Vector3[] places;
    readonly Vector3 down;

    /// <param name="turning">The bones that move each piece of clothing.</param>
    /// <param name="down">The direction of gravity. It is relative to the figure, like everything else here.</param>
    public FoldedPose(Transform[] bones, HashSet<int>[] turning, in Matrix4x4 worldToFigure, Vector3 down)
    {
        var toFigure = worldToFigure;
        this.bones = bones;
        this.turning = turning;
        this.down = down;
        turns = [.. bones.Select((_, i) => TurnOf(i))];
        places = Array.ConvertAll(bones, bone => Vector3.Transform(bone.Position, toFigure));
    }

    public bool IsLike(FoldedPose other)
    {
        foreach (var bone in turning.SelectMany(static bones => bones))
            if (Maths.Angle(turns[bone], other.turns[bone]) > SameRadians * Maths.Degrees) return false;
        for (var i = 0; i < places.Length; i++)
            if (Vector3.Distance(places[i], other.places[i]) > SameMetres) return false;
        return Vector3.Distance(down, other.down) < SameRadians;
    }

    /// <summary>The largest angle by which a bone of one piece of clothing has turned since then, in degrees.</summary>
    public float DegreesSince(int piece)
    {
        var largest = 0f;
        foreach (var bone in turning[piece]) largest = Math.Max(largest, Maths.Angle(turns[bone], TurnOf(bone)));
        return largest;
    }

    /// <summary>Returns a bone's rotation relative to the hips.</summary>
    Quaternion TurnOf(int bone) => bones[0].Rotation.Inverse() * bones[bone].Rotation;
}
