using System.Numerics;

namespace Tovix.Platform;

/// <summary>The pose that some folds belong to: how the bones that move the clothes are turned, and where all others are.</summary>
sealed class FoldedPose
{
    // Positions and rotations are rounded to multiples of it. Cloth that can fold in several ways would turn the rounding errors of a pose
    // into other folds. Undo and loading bring back the exact joints, but a pose that is mirrored twice has such errors.
    const float Step = 1 / 1024f;

    readonly Transform[] bones;
    readonly Quaternion[] turns;

    public FoldedPose(Transform[] bones, Transform figure)
    {
        this.bones = bones;
        turns = [.. bones.Select((_, i) => TurnOf(i))];
        Down = Maths.Normal(Round(Vector3.TransformNormal(-Vector3.UnitY, figure.WorldToLocal).AsVector4()).AsVector3());
        var known = new Dictionary<Transform, Matrix4x4> { [figure] = Matrix4x4.Identity };
        BonesToFigure = Array.ConvertAll(bones, ToFigure);
        Rotations = Array.ConvertAll(bones, RotationOf);

        // Not through the world, where rounding errors depend on the place of the figure.
        Matrix4x4 ToFigure(Transform part)
        {
            if (known.TryGetValue(part, out var result)) return result;
            var position = Round(part.LocalPosition.AsVector4()).AsVector3();
            var scale = Round(part.LocalScale.AsVector4()).AsVector3();
            return known[part] = Maths.Compose(position, RotationOf(part), scale) * ToFigure(part.Parent!);
        }
    }

    /// <summary>The direction of gravity. It is relative to the figure, like everything else here.</summary>
    public Vector3 Down { get; }
    public Matrix4x4[] BonesToFigure { get; }
    /// <summary>The rotation of each bone relative to its parent.</summary>
    public Quaternion[] Rotations { get; }

    /// <summary>
    /// Returns where the bones are on the way into the pose. At the start, the hips are turned already, and all others are in their rest
    /// pose.
    /// </summary>
    /// <param name="restToBones">The matrices from the rest pose to each bone.</param>
    public Matrix4x4[] OnTheWay(Matrix4x4[] restToBones, float share)
    {
        var restToFigure = restToBones[0] * BonesToFigure[0];
        return [.. restToBones.Zip(BonesToFigure, (restToBone, toFigure) =>
        {
            Matrix4x4.Invert(restToBone, out var boneToRest);
            var start = boneToRest * restToFigure;
            var end = Rotation(toFigure);
            var turn = Quaternion.Concatenate(end.Inverse(), Quaternion.Lerp(Rotation(start), end, share));
            var place = Vector3.Lerp(start.Translation, toFigure.Translation, share);
            return toFigure with { Translation = default } * Matrix4x4.CreateFromQuaternion(turn) with { Translation = place };
        })];

        static Quaternion Rotation(in Matrix4x4 matrix) =>
            Maths.Look(Vector3.TransformNormal(Vector3.UnitZ, matrix), Vector3.TransformNormal(Vector3.UnitY, matrix));
    }

    static Quaternion RotationOf(Transform part) => Quaternion.Normalize(Round(part.LocalRotation.AsVector4()).AsQuaternion());
    static Vector4 Round(Vector4 value) => Vector4.Round(value / Step) * Step;
    public static float Round(float value) => MathF.Round(value / Step) * Step;

    public bool IsLike(FoldedPose other) => Down == other.Down && BonesToFigure.AsSpan().SequenceEqual(other.BonesToFigure);

    /// <summary>By how many degrees a bone has turned since then.</summary>
    public float DegreesSince(int bone) => Maths.Angle(turns[bone], TurnOf(bone));

    /// <summary>Returns a bone's rotation relative to the hips.</summary>
    Quaternion TurnOf(int bone) => bones[0].Rotation.Inverse() * bones[bone].Rotation;
}
