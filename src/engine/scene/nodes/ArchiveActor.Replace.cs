using Tovix.Platform;

namespace Tovix3;

// Replacing a figure: the new one takes over the placement, the pose and all attached objects.
public sealed partial class ArchiveActor
{
    public void OnReplace(ArchiveActor oldArchive)
    {
        var packagePath = filePath;
        Transform.SetParent(oldArchive.Transform.Parent, keepWorld: false);
        var record = oldArchive.ArchiveWithoutPose();
        record.Id = id;
        Unpack(record);
        filePath = packagePath;
        CopyPose(oldArchive.rig);
        NodeReplacement.Replace(oldArchive, this, FindCounterpart);

        Transform? FindCounterpart(Transform part)
        {
            if (part == oldArchive.model) return model;
            return oldArchive.rig.GetBindingNode(part) is var path and not BonePath.None ? rig.GetBindingNode(path) : null;
        }
    }

    /// <summary>Retargets the pose so that the hip height fits the new legs, then copies each bone's world rotation.</summary>
    void CopyPose(IKComponent source)
    {
        rig.SetHumanPose(source.GetHumanPose());
        foreach (var bone in rig.Hips.Object.AllBelow<Transform>(hidden: true))   // parents first
            if (rig.GetBindingNode(bone) is var path and not BonePath.None && source.GetBindingNode(path) is { } sourceBone)
                bone.Rotation = sourceBone.Rotation;
        rig.AssumeSliders(source.GetSliders());
        rig.BodyChanged();
    }
}
