using Tovix.Platform;

namespace Tovix3;

// Another figure in the same place, the same pose, and with the same things in its hands.
public sealed partial class ArchiveActor
{
    public void OnReplace(ArchiveActor oldArchive)
    {
        var (package, file) = (id, filePath);
        Transform.SetParent(oldArchive.Transform.Parent, keepWorld: false);
        Unpack(oldArchive.ArchiveStand());
        (id, filePath) = (package, file);
        TakePose(oldArchive.rig);
        Succession.TakeOver(oldArchive, this, part =>
            part == oldArchive.model ? model : oldArchive.rig.GetBindingNode(part) is var path and not BonePath.None ? rig.GetBindingNode(path) : null);
    }

    /// <summary>The hips at the height that fits the legs; then each bone as it is seen.</summary>
    void TakePose(IKComponent from)
    {
        rig.SetHumanPose(from.GetHumanPose());
        foreach (var bone in rig.Hips.Object.AllBelow<Transform>(hidden: true))   // parents first
            if (rig.GetBindingNode(bone) is var path and not BonePath.None && from.GetBindingNode(path) is { } model) bone.Rotation = model.Rotation;
        rig.BodyChanged();
    }
}
