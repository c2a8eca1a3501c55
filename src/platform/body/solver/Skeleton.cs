using System.Numerics;

namespace Tovix.Platform;

/// <summary>Bones as plain arrays, parents before their children. World values are right after <see cref="Update(int)"/>.</summary>
sealed class Skeleton(int count)
{
    public readonly int Count = count;

    /// <summary>-1 for a bone that hangs on something else: then <see cref="ExternalParent"/> tells where that is.</summary>
    public readonly int[] Parent = new int[count];
    public readonly (Matrix4x4 ToWorld, Quaternion Rotation)[] ExternalParent = new (Matrix4x4, Quaternion)[count];

    public readonly Vector3[] LocalPosition = new Vector3[count], LocalScale = new Vector3[count], Position = new Vector3[count];
    public readonly Quaternion[] LocalRotation = new Quaternion[count], Rotation = new Quaternion[count];
    public readonly Matrix4x4[] ToWorld = new Matrix4x4[count];

    /// <summary>The rotation under the model in the T-pose.</summary>
    public readonly Quaternion[] Rest = new Quaternion[count];

    public Matrix4x4 ModelToWorld = Matrix4x4.Identity, WorldToModel = Matrix4x4.Identity;
    public Quaternion ModelRotation = Quaternion.Identity;

    public Vector3 Up => Vector3.UnitY.Rotated(ModelRotation);

    public void Update(int bone)
    {
        // As transforms do it, to the last bit, so that a pose read back is the pose written.
        var parent = Parent[bone];
        var (toWorld, rotation) = parent < 0 ? ExternalParent[bone] : (ToWorld[parent], Rotation[parent]);
        ToWorld[bone] = Maths.Compose(LocalPosition[bone], LocalRotation[bone], LocalScale[bone]) * toWorld;
        Rotation[bone] = Quaternion.Normalize(rotation * LocalRotation[bone]);
        Position[bone] = ToWorld[bone].Translation;
    }

    public void Update(ReadOnlySpan<int> bones)
    {
        foreach (var bone in bones) Update(bone);
    }

    public void UpdateAll()
    {
        for (var i = 0; i < Count; i++) Update(i);
    }

    /// <summary>How far a bone has turned since the rest pose: frees all directions from bone axes. The model's own turn for -1.</summary>
    public Quaternion RotationFromRest(int bone) => bone < 0 ? ModelRotation : Rotation[bone] * Rest[bone].Inverse();

    /// <summary>The only way in for a rotation. The bone itself and those below are to be updated.</summary>
    public void SetWorldRotation(int bone, Quaternion world)
    {
        var parent = Parent[bone] < 0 ? ExternalParent[bone].Rotation : Rotation[Parent[bone]];
        var local = Quaternion.Normalize(parent.Inverse() * world);
        if (Maths.IsFinite(local)) LocalRotation[bone] = local;
    }

    /// <summary>The only way in for a position.</summary>
    public void SetWorldPosition(int bone, Vector3 world)
    {
        var parent = Parent[bone] < 0 ? ExternalParent[bone].ToWorld : ToWorld[Parent[bone]];
        if (!Matrix4x4.Invert(parent, out var toParent)) return;
        var local = Vector3.Transform(world, toParent);
        if (Maths.IsFinite(local)) LocalPosition[bone] = local;
    }
}
