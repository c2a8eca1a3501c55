using System.Collections;
using Google.Protobuf;
using Google.Protobuf.Collections;
using Tovix.Platform;
using static Tovix3.SaveTovixPose.Types;

namespace Tovix3;

/// <summary>What users have made and want to use again, in every scene: poses, and objects with all their settings. A file for each kind.</summary>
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

    /// <summary>Poses or nodes, in the order in which they came.</summary>
    internal IList List(OperTarget target) => IsPose(target) ? poses[(int)target].PoseArray : nodes[target - OperTarget.Actor].NodeArray;

    /// <summary>The content of the kind's file.</summary>
    internal IMessage Store(OperTarget target) => IsPose(target) ? poses[(int)target] : nodes[target - OperTarget.Actor];

    /// <summary>From the files. One that cannot be read is set aside: the next save would wipe it.</summary>
    internal void Read(Func<OperTarget, string> pathOf)
    {
        foreach (var target in Enum.GetValues<OperTarget>())
        {
            List(target).Clear();
            if (pathOf(target) is not { Length: > 0 } path) continue;
            if (Files.Read(path) is not { } bytes || !TryRead(target, bytes)) Files.SetAside(path);
        }
    }

    /// <summary>Text, too, can pass for a message, but for one without anything in it.</summary>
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
