using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Maps a model's joints to humanoid bones and stores their rest pose: a T-pose facing +Z with the palms down. It belongs on the
/// model's root object. A copy of a posed figure inherits the rest pose.
/// </summary>
public sealed class Humanoid : Component
{
    // All arrays are indexed by HumanBone. restLocal is the rest rotation in parent space, rest is the same in model space, and
    // axes is the frame in which the bone's angles are measured.
    [Template] Transform?[] bones = [];
    [Template] Quaternion[] restLocal = [];
    [Template] Quaternion[] rest = [];
    [Template] Quaternion[] axes = [];
    [Template] float hipsHeight;

    /// <summary>The height of the hips above the model's origin in the rest pose, in the model's units.</summary>
    public float HipsHeight
    {
        get
        {
            EnsureBound();
            return hipsHeight;
        }
    }

    /// <summary>False when a package stored tables that are neither empty nor complete.</summary>
    internal bool HasValidTables =>
        bones.Length == 0 || new[] { bones.Length, restLocal.Length, rest.Length, axes.Length }.All(static n => n == HumanBones.Count);

    protected override void Created() => EnsureBound();

    /// <summary>Returns null if the model does not have the bone.</summary>
    public Transform? Bone(HumanBone id)
    {
        EnsureBound();
        return Life.Alive(bones[(int)id]) ? bones[(int)id] : null;
    }

    /// <summary>Finds the bones by joint name and stores the model's current pose as its rest pose.</summary>
    public void BindSkeleton()
    {
        var skeletonBones = new Transform?[HumanBones.Count];
        CollectBones(Transform, skeletonBones);
        BindSkeleton(skeletonBones);
    }

    /// <summary>Binds a skeleton whose joints have non-standard names. The array is indexed by <see cref="HumanBone"/>.</summary>
    public void BindSkeleton(Transform?[] skeletonBones)
    {
        bones = skeletonBones;
        restLocal = new Quaternion[bones.Length];
        rest = new Quaternion[bones.Length];
        axes = new Quaternion[bones.Length];
        var toModel = Quaternion.Inverse(Transform.Rotation);
        for (var i = 0; i < bones.Length; i++)
        {
            if (bones[i] is not { } bone) continue;
            restLocal[i] = bone.LocalRotation;
            rest[i] = Quaternion.Normalize(toModel * bone.Rotation);
            axes[i] = ((HumanBone)i).IsFinger() ? FingerAxes(i) : rest[i];
        }
        hipsHeight = bones[0] is { } hips ? Transform.ToLocal(hips.Position).Y : 0;
        if (!(hipsHeight > 1e-4f)) hipsHeight = 1;
    }

    /// <summary>Returns a bone's model-space rotation in the rest pose. Non-humanoid bones are assumed to be at rest.</summary>
    public Quaternion Rest(Transform bone)
    {
        EnsureBound();
        var helperRotation = Quaternion.Identity;
        for (var t = bone; t != null && t != Transform; t = t.Parent)
        {
            var index = Array.IndexOf(bones, t);
            if (index >= 0) return Quaternion.Normalize(rest[index] * helperRotation);
            helperRotation = t.LocalRotation * helperRotation;
        }
        return Quaternion.Normalize(helperRotation);
    }

    /// <summary>Returns the current pose relative to <paramref name="root"/>, which defaults to the model.</summary>
    public HumanPose Read(Transform? root = null)
    {
        var pose = new HumanPose();
        Read(pose, root);
        return pose;
    }

    /// <summary>Reads into an existing pose, so that per-frame callers do not allocate.</summary>
    public void Read(HumanPose pose, Transform? root = null)
    {
        EnsureBound();
        root ??= Transform;
        if (Bone(HumanBone.Hips) is { } hips)
        {
            var toRoot = Quaternion.Inverse(root.Rotation);
            pose.Position = root == Transform && IsFlat(hips)
                ? Vector3.Transform(hips.LocalPosition, hips.Parent!.LocalTo(Transform)) / hipsHeight
                : Vector3.Transform(hips.Position - root.Position, toRoot) / WorldHipsScale;
            pose.Rotation = Quaternion.Normalize(toRoot * hips.Rotation * Quaternion.Inverse(rest[0]));
        }
        for (var i = 1; i < bones.Length; i++)
            pose.Angles[i] = Bone((HumanBone)i) is { } bone ? ToAngles(i, bone.LocalRotation) : Vector3.Zero;
    }

    /// <summary>Sets all bone rotations and the hips' position. Non-finite values are skipped.</summary>
    public void Write(HumanPose pose, Transform? root = null)
    {
        EnsureBound();
        root ??= Transform;
        if (Bone(HumanBone.Hips) is { } hips)
        {
            if (Maths.IsFinite(pose.Position))
            {
                if (root == Transform && IsFlat(hips) && Matrix4x4.Invert(hips.Parent!.LocalTo(Transform), out var toParent))
                    hips.LocalPosition = Vector3.Transform(pose.Position * hipsHeight, toParent);
                else hips.Position = root.Position + Vector3.Transform(pose.Position * WorldHipsScale, root.Rotation);
            }
            if (Maths.IsFinite(pose.Rotation) && pose.Rotation.LengthSquared() > 1e-6f)
                hips.Rotation = Quaternion.Normalize(root.Rotation * pose.Rotation * rest[0]);
        }
        for (var i = 1; i < bones.Length; i++)
            if (Bone((HumanBone)i) is { } bone && Maths.IsFinite(pose.Angles[i]))
                bone.LocalRotation = ToLocalRotation(i, pose.Angles[i]);
    }

    // Without width or depth, the world does not say where the hips will be when the figure gets some again. Its own space does.
    static bool IsFlat(Transform hips) => hips.Parent is { } parent && !Matrix4x4.Invert(parent.LocalToWorld, out _);

    // The height of the hips in the rest pose, in world units, stretched like the figure.
    Vector3 WorldHipsScale => hipsHeight * Vector3.Max(Vector3.Abs(Transform.WorldScale), new(1e-6f));

    void EnsureBound()
    {
        if (bones.Length == 0) BindSkeleton();
    }

    static void CollectBones(Transform parent, Transform?[] skeletonBones)
    {
        foreach (var child in parent.Children)
        {
            if (HumanBones.OfJoint(child.Object.Name) is { } bone) skeletonBones[(int)bone] ??= child;
            CollectBones(child, skeletonBones);
        }
    }

    // Aligns X with the finger as seen from above. Without this, the fingers would fan out as a fist closes.
    Quaternion FingerAxes(int index)
    {
        var bone = bones[index]!;
        var left = index < (int)HumanBone.RightThumbProximal;
        var next = index % 3 != 2 && bones[index + 1] is { } joint ? joint : bone.Children.Count > 0 ? bone.Children[0] : null;
        var direction = next != null ? next.Position - bone.Position : bone.Position - (bone.Parent?.Position ?? bone.Position);
        direction = Vector3.Transform(direction, Quaternion.Inverse(Transform.Rotation));
        if (left) direction = -direction;
        var yaw = direction.X * direction.X + direction.Z * direction.Z < 1e-12f ? 0 : MathF.Atan2(-direction.Z, direction.X);
        return Quaternion.Normalize(Quaternion.CreateFromAxisAngle(Vector3.UnitY, -yaw) * rest[index]);
    }

    Vector3 ToAngles(int index, Quaternion local)
    {
        var delta = axes[index] * Quaternion.Inverse(restLocal[index]) * local * Quaternion.Inverse(axes[index]);
        var (swing, twist) = RotationMaths.SwingTwist(delta, HumanBones.TwistAxis((HumanBone)index));
        return (Maths.RotationVector(swing) + Maths.RotationVector(twist)) * Maths.Degrees;
    }

    Quaternion ToLocalRotation(int index, Vector3 angles)
    {
        angles *= Maths.Radians;
        var twist = HumanBones.TwistAxis((HumanBone)index) * angles;
        var delta = Maths.FromRotationVector(angles - twist) * Maths.FromRotationVector(twist);
        return Quaternion.Normalize(restLocal[index] * Quaternion.Inverse(axes[index]) * delta * axes[index]);
    }
}
