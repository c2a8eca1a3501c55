/*
 * Ties the scene to the solver's skeleton by index: entry i of the skeleton's arrays belongs to
 * bones[i]. The constructor fixes the bone order, the parent indices and the rest rotations, then
 * does a first Read. Read copies the current scene pose in and Write copies the solved pose out,
 * so a Read between solving and Write discards the solution.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>Copies poses between scene transforms and the solver's <see cref="Platform.Skeleton"/>.</summary>
sealed class SkeletonBinding
{
    readonly Transform model;
    readonly Transform[] bones;
    readonly int[] parents;

    public readonly Skeleton Skeleton;

    /// <param name="bones">Parents before their children.</param>
    public SkeletonBinding(Transform model, Transform[] bones, Humanoid? humanoid)
    {
        this.model = model;
        this.bones = bones;
        Skeleton = new(bones.Length);
        // A bone whose parent is not in the list gets -1 and is handled as a root.
        parents = [.. bones.Select(b => Array.IndexOf(bones, b.Parent))];
        for (var i = 0; i < bones.Length; i++) Skeleton.Rest[i] = humanoid?.Rest(bones[i]) ?? Quaternion.Identity;
        Read();
    }

    public IReadOnlyList<Transform> Bones => bones;
    public int IndexOf(Transform? bone) => bone == null ? -1 : Array.IndexOf(bones, bone);

    public void Read()
    {
        var s = Skeleton;
        // Must be set first, because ToWorld applies it to the model and to external parents
        // below.
        s.Reflection = FindReflection();
        s.ModelToWorld = ToWorld(model);
        s.ModelRotation = model.Rotation;
        Matrix4x4.Invert(s.ModelToWorld, out s.WorldToModel);
        for (var i = 0; i < bones.Length; i++)
        {
            var bone = bones[i];
            // Checked on every read, because the spine is reparented while the pelvis rotates alone.
            var attached = parents[i] >= 0 && bone.Parent == bones[parents[i]];
            s.Parent[i] = attached ? parents[i] : -1;
            if (!attached)
                s.ExternalParent[i] = bone.Parent is { } parent
                    ? (ToWorld(parent), parent.Rotation)
                    : (Matrix4x4.Identity, Quaternion.Identity);
            s.LocalPosition[i] = bone.LocalPosition;
            s.LocalRotation[i] = bone.LocalRotation;
            s.LocalScale[i] = bone.LocalScale;
            s.Update(i);
        }
    }

    Matrix4x4 ToWorld(Transform t) => Skeleton.Reflection is { } reflection ? t.LocalToWorld * reflection : t.LocalToWorld;

    Matrix4x4? FindReflection()
    {
        // Only the signs count: a world scale of (-2, 1, 3) gives (-1, 1, 1), and a scale without
        // negative axes needs no reflection.
        var signs = Vector3.CopySign(Vector3.One, model.WorldScale);
        if (signs == Vector3.One) return null;
        Matrix4x4.Invert(Maths.Compose(model.Position, model.Rotation, Vector3.One), out var worldToAxes);
        // Row-vector order: into the model's unscaled axes, flip, then back to world. With signs
        // (-1, 1, 1), a point 2 along the model's x axis lands at -2.
        return worldToAxes * Maths.Compose(model.Position, model.Rotation, signs);
    }

    /// <summary>Writes all rotations and the first bone's position. The solver never translates any other bone.</summary>
    public void Write()
    {
        for (var i = 0; i < bones.Length; i++) bones[i].LocalRotation = Skeleton.LocalRotation[i];
        if (bones.Length > 0) bones[0].LocalPosition = Skeleton.LocalPosition[0];
    }
}
