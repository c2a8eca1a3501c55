using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;

namespace Tovix3;

// Replacing a figure: the new one takes over the placement, the pose and all attached objects.
public sealed partial class ArchiveActor
{
    /// <param name="keepsMaterials">Whether this figure keeps its own materials, too.</param>
    public void OnReplace(ArchiveActor oldArchive, bool keepsMaterials = false)
    {
        TemporaryMode.EndAll();   // a previewed pose is not for the new figure
        var packagePath = filePath;
        Transform.SetParent(oldArchive.Transform.Parent, keepWorld: false);
        var record = oldArchive.ArchiveWithoutPose();
        record.Id = id;
        if (keepsMaterials) KeepMaterials(record);
        Unpack(record);
        filePath = packagePath;
        CopyPose(oldArchive.rig);
        isPlaying = oldArchive.isPlaying;
        NodeReplacement.Replace(oldArchive, this, FindCounterpart);

        Transform? FindCounterpart(Transform part)
        {
            if (part == oldArchive.model) return model;
            return oldArchive.rig.GetBindingNode(part) is var path and not BonePath.None ? rig.GetBindingNode(path) : null;
        }
    }

    void KeepMaterials(ArchiveNode record)
    {
        var ext = record.Ext.Unpack<ActorExt>();
        ext.CurMatertialName = curMaterialName;
        ext.MaterialProfiles.Clear();
        ext.MaterialProfiles.Add(matprofiles ?? []);
        record.Ext = Any.Pack(ext);
    }

    /// <summary>Retargets the pose so that the hip height fits the new legs, then copies each bone's world rotation.</summary>
    void CopyPose(IKComponent source)
    {
        rig.SetHumanPose(source.GetHumanPose());
        foreach (var bone in rig.Hips.Object.AllBelow<Transform>(hidden: true))   // parents first
            if (rig.GetBindingNode(bone) is var path and not BonePath.None && source.GetBindingNode(path) is { } sourceBone)
                bone.Rotation = sourceBone.Rotation;
        rig.AssumeSliders(source.GetSliders());
        rig.mpr.Posed = source.mpr.Posed;
        rig.BodyChanged();
    }
}
