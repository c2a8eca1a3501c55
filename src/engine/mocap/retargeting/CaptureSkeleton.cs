using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>
/// The invisible skeleton that landmarks pose. Its world is landmark space, in which it faces the viewer. Driving it instead of the
/// figure lets the figure keep its place, facing and proportions.
/// </summary>
sealed class CaptureSkeleton : IDisposable
{
    readonly Humanoid humanoid;
    readonly BoneValue?[] bones = new BoneValue?[HumanBones.Count];

    public CaptureSkeleton(HumanPose startPose)
    {
        var model = Resources.Load<SceneObject>(StandardSkeleton.Template)!.Copy();
        model.Name = "moCapSke";
        model.Persistent = true;
        model.Active = false;
        humanoid = model.Get<Humanoid>()!;
        for (var i = 0; i < bones.Length; i++)
            if (humanoid.Bone((HumanBone)i) is { } bone) bones[i] = new(bone);
        model.Transform.Rotation = new(0, 1, 0, 0);
        humanoid.Write(startPose);
    }

    public BoneValue this[HumanBone bone] => bones[(int)bone] ?? throw new InvalidOperationException($"The skeleton has no {bone}");

    /// <summary>The direction from one joint to another in the rest pose, in model space.</summary>
    public Vector3 RestDirection(HumanBone from, HumanBone to) => Maths.Normal(this[to].DefaultPosition - this[from].DefaultPosition);

    public void Write(HumanPose pose) => humanoid.Write(pose);

    public void Read(HumanPose pose) => humanoid.Read(pose);

    public void Dispose() => humanoid.Object.Destroy();
}
