using System.Numerics;

namespace Tovix.Platform;

/// <summary>Bones as plain arrays, parents before their children. World values are valid after <see cref="Update(int)"/>.</summary>
sealed class Skeleton(int count)
{
    public readonly int Count = count;

    /// <summary>Each bone's parent index, or -1 if its parent is outside the skeleton and given by <see cref="ExternalParent"/>.</summary>
    public readonly int[] Parent = new int[count];
    public readonly (Matrix4x4 ToWorld, Quaternion Rotation)[] ExternalParent = new (Matrix4x4, Quaternion)[count];

    public readonly Vector3[] LocalPosition = new Vector3[count];
    public readonly Vector3[] LocalScale = new Vector3[count];
    public readonly Vector3[] Position = new Vector3[count];
    public readonly Quaternion[] LocalRotation = new Quaternion[count];
    public readonly Quaternion[] Rotation = new Quaternion[count];
    public readonly Matrix4x4[] ToWorld = new Matrix4x4[count];

    /// <summary>Each bone's model-space rotation in the T-pose.</summary>
    public readonly Quaternion[] Rest = new Quaternion[count];

    public Matrix4x4 ModelToWorld = Matrix4x4.Identity;
    public Matrix4x4 WorldToModel = Matrix4x4.Identity;
    public Quaternion ModelRotation = Quaternion.Identity;

    /// <summary>
    /// The reflection that undoes a negative scale of the model, or null if it has none. The solver needs rotations that agree with the
    /// positions, so its world is the reflected one.
    /// </summary>
    public Matrix4x4? Reflection;

    /// <summary>Converts a point from the scene's world to the solver's, or back.</summary>
    public Vector3 Reflect(Vector3 point) => Reflection is { } matrix ? Vector3.Transform(point, matrix) : point;

    public Vector3 Up => Vector3.UnitY.Rotated(ModelRotation);

    public void Update(int bone)
    {
        // This must match Transform bit for bit, so that a pose reads back exactly as it was written.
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

    /// <summary>
    /// Returns the world rotation of a bone relative to its rest pose, which is independent of the bone's local axes. For -1 it
    /// returns the model's rotation.
    /// </summary>
    public Quaternion RotationFromRest(int bone) => bone < 0 ? ModelRotation : Rotation[bone] * Rest[bone].Inverse();

    /// <summary>Ignores non-finite results. The caller must update the bone and its descendants afterwards.</summary>
    public void SetWorldRotation(int bone, Quaternion world)
    {
        var parent = Parent[bone] < 0 ? ExternalParent[bone].Rotation : Rotation[Parent[bone]];
        var local = Quaternion.Normalize(parent.Inverse() * world);
        if (Maths.IsFinite(local)) LocalRotation[bone] = local;
    }

    /// <summary>Ignores non-finite results. The caller must update the bone and its descendants afterwards.</summary>
    public void SetWorldPosition(int bone, Vector3 world)
    {
        var parent = Parent[bone] < 0 ? ExternalParent[bone].ToWorld : ToWorld[Parent[bone]];
        if (!Matrix4x4.Invert(parent, out var toParent)) return;
        var local = Vector3.Transform(world, toParent);
        if (Maths.IsFinite(local)) LocalPosition[bone] = local;
    }
}
