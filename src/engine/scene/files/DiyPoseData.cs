using System.Collections;
using Google.Protobuf;
using Google.Protobuf.Collections;
using Tovix.Platform;
using static Tovix3.SaveTovixPose.Types;

namespace Tovix3;

/// <summary>The user's self-made poses and nodes, shared by all scenes. Each kind is stored in its own file.</summary>
public sealed class DiyPoseData
{
    readonly DIYPose[] poses = [new(), new(), new()];
    readonly DIYNode[] nodes = [new(), new(), new(), new()];

    public RepeatedField<Frame> diyposeList => poses[0].PoseArray;
    public RepeatedField<Frame> diyLeftHandList => poses[1].PoseArray;
    public RepeatedField<Frame> diyRightHandList => poses[2].PoseArray;
    public RepeatedField<ArchiveNode> diyActorList => nodes[0].NodeArray;
    public RepeatedField<ArchiveNode> diyPropList => nodes[1].NodeArray;
    public RepeatedField<ArchiveNode> diyQuadList => nodes[2].NodeArray;
    public RepeatedField<ArchiveNode> diySceneList => nodes[3].NodeArray;

    internal static bool IsPose(OperTarget target) => target <= OperTarget.RightHand;

    /// <summary>The poses or node records of one kind, oldest first.</summary>
    internal IList List(OperTarget target) => IsPose(target) ? poses[(int)target].PoseArray : nodes[target - OperTarget.Actor].NodeArray;

    /// <summary>The message that is serialized to the file of one kind.</summary>
    internal IMessage Store(OperTarget target) => IsPose(target) ? poses[(int)target] : nodes[target - OperTarget.Actor];

    /// <summary>Loads all stores. An unreadable file is renamed, because the next save would overwrite it.</summary>
    internal void Read(Func<OperTarget, string> pathOf)
    {
        foreach (var target in Enum.GetValues<OperTarget>())
        {
            List(target).Clear();
            if (pathOf(target) is not { Length: > 0 } path) continue;
            if (Files.Read(path) is not { } bytes || !TryRead(target, bytes)) Files.SetAside(path);
        }
    }

    /// <summary>Arbitrary text can parse as an empty message, so a non-empty file without entries counts as unreadable.</summary>
    bool TryRead(OperTarget target, byte[] bytes)
    {
        try { Store(target).MergeFrom(bytes); }
        catch (InvalidProtocolBufferException)
        {
            List(target).Clear();
            return false;
        }
        return bytes.Length == 0 || List(target).Count > 0;
    }
}
