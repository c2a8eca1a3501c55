using System.Collections;
using Google.Protobuf;
using Google.Protobuf.Collections;
using Tovix.Platform;
using static Tovix3.SaveTovixPose.Types;

namespace Tovix3;

/// <summary>The user's self-made poses and nodes, shared by all scenes. Each kind is stored in its own file.</summary>
public sealed class DiyPoseData
{
    /// <summary>The messages that are serialized to the files, by <see cref="OperTarget"/>.</summary>
    readonly IMessage[] stores = [new DIYPose(), new DIYPose(), new DIYPose(), new DIYNode(), new DIYNode(), new DIYNode(), new DIYNode()];

    public RepeatedField<Frame> diyposeList => Poses(OperTarget.Pose);
    public RepeatedField<Frame> diyLeftHandList => Poses(OperTarget.LeftHand);
    public RepeatedField<Frame> diyRightHandList => Poses(OperTarget.RightHand);
    public RepeatedField<ArchiveNode> diyActorList => Nodes(OperTarget.Actor);
    public RepeatedField<ArchiveNode> diyPropList => Nodes(OperTarget.Prop);
    public RepeatedField<ArchiveNode> diyQuadList => Nodes(OperTarget.Quad);
    public RepeatedField<ArchiveNode> diySceneList => Nodes(OperTarget.Scene);

    RepeatedField<Frame> Poses(OperTarget target) => ((DIYPose)stores[(int)target]).PoseArray;
    RepeatedField<ArchiveNode> Nodes(OperTarget target) => ((DIYNode)stores[(int)target]).NodeArray;

    internal static bool IsPose(OperTarget target) => target <= OperTarget.RightHand;

    /// <summary>The poses or node records of one kind, oldest first.</summary>
    internal IList List(OperTarget target) => IsPose(target) ? Poses(target) : Nodes(target);

    /// <summary>Empties all lists. The files stay as they are.</summary>
    public void Clear()
    {
        foreach (var target in Enum.GetValues<OperTarget>()) List(target).Clear();
    }

    internal byte[] Serialize(OperTarget target) => stores[(int)target].ToByteArray();

    /// <summary>
    /// Gives each entry a name that no other one of its kind has. It keeps that when others are deleted. New poses and scenes have none
    /// yet, nor have poses of older versions.
    /// </summary>
    internal void NameEntries(OperTarget target)
    {
        var names = new HashSet<string>();
        var entries = List(target);
        for (var i = 0; i < entries.Count; i++)
        {
            var name = NameOf(entries[i]);
            var prefix = name != "" ? $"{name} " : target == OperTarget.Pose ? "动作_" : "";
            var number = name != "" ? 2 : i;
            while (name == "" || !names.Add(name)) name = prefix + number++;
            if (entries[i] is Frame pose) pose.Name = name;
            else ((ArchiveNode)entries[i]!).Name = name;
        }
    }

    internal static string NameOf(object? entry) => entry is Frame pose ? pose.Name : ((ArchiveNode)entry!).Name;

    /// <summary>
    /// Replaces the entries of one kind by those in its file. Without a file they stay as they are. An unreadable file is renamed, because
    /// the next save would overwrite it.
    /// </summary>
    internal void Read(OperTarget target, string path)
    {
        if (!File.Exists(path)) return;
        var previous = stores[(int)target];
        try
        {
            if (Files.Read(path) is { } bytes)
            {
                stores[(int)target] = previous.Descriptor.Parser.ParseFrom(bytes);
                NameEntries(target);
                // Arbitrary text can parse as an empty message, so a non-empty file without entries counts as unreadable.
                if (bytes.Length == 0 || List(target).Count > 0) return;
            }
        }
        catch (InvalidProtocolBufferException) { }
        stores[(int)target] = previous;
        Files.SetAside(path);
    }
}
