using System.Collections;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3.Tools;
using Enum = System.Enum;

namespace Tovix3;

/// <summary>
/// Tells whether two records of a scene hold the same work. It walks the schema, so new fields are covered without a change here.
/// The bytes cannot be compared: solving a pose or undoing a move leaves rounding errors, and animations advance by themselves.
/// </summary>
public static class SceneComparer
{
    const float Tolerance = 2e-4f;

    public static bool AreSame(object? a, object? b) => (a, b) switch
    {
        (float x, float y) => x.Equals(y) || Math.Abs(x - y) <= Tolerance,
        (Any x, Any y) => x.Equals(y) || Unpack(x) is { } unpacked && AreSame(unpacked, Unpack(y)),
        (TranInfo x, TranInfo y) => HaveSameFields(SettingsOf(x), SettingsOf(y)),
        (IMessage x, IMessage y) => HaveSameFields(x, y),
        (IDictionary x, IDictionary y) =>
            x.Count == y.Count && x.Keys.Cast<object>().All(key => y.Contains(key) && AreSame(x[key], y[key])),
        (IList x, IList y) => x.Count == y.Count && Enumerable.Range(0, x.Count).All(i => AreSame(x[i], y[i])),
        _ => Equals(a, b),
    };

    static bool HaveSameFields(IMessage x, IMessage y) => x.Descriptor == y.Descriptor && x.Descriptor.Fields.InDeclarationOrder().All(
        field => ChangesByItself(x, field.Name) || AreSame(ValueOf(x, field), ValueOf(y, field)));

    static object? ValueOf(IMessage message, FieldDescriptor field) => (message, field.Name) switch
    {
        // A scene file leaves out the local transform if it equals the other one, which a rounding error can decide.
        (ArchiveNode { Local: null } node, "local") => node.Root,
        (ArchiveNode { Type: NodeType.Actor, Frame: { } pose } figure, "frame") when Unpack(figure.Ext) is ActorExt { IsPlaying: true } =>
            WithoutAnimation(pose),
        _ => field.Accessor.GetValue(message),
    };

    /// <summary>What the user has made of a pose that an animation overwrites: only proportions and joints that are in no human.</summary>
    static Frame WithoutAnimation(Frame pose)
    {
        var own = pose.Clone();
        foreach (var bone in own.Nodes)
        {
            if (bone.Path != TovixActor.Root && !Enum.TryParse<HumanBone>(bone.Path, out _)) continue;
            bone.Rotation = null;
            if (bone.Path is TovixActor.Root or nameof(HumanBone.Hips)) bone.Position = null;
        }
        return own;
    }

    /// <summary>A copy without what merely opening the channel box or the alignment menu changes.</summary>
    static TranInfo SettingsOf(TranInfo info)
    {
        var settings = info.Clone();
        settings.OType = 0;
        settings.AlignIndex = 0;
        settings.Axis.Clear();
        settings.Axis.Add(info.Axis.Select(SettingsOf)
            .Where(static channel => !channel.Equals(new ChannelBoxNode { CAxis = channel.CAxis })));
        settings.Childs.Clear();
        settings.Childs.Add(info.Childs.Select(SettingsOf)
            .Where(static child => !child.Equals(new TranInfo(ArchiveBase.CreateTranInfo()) { PathName = child.PathName })));
        return settings;
    }

    /// <summary>A limit that is off shows the current value until the user sets one.</summary>
    static ChannelBoxNode SettingsOf(ChannelBoxNode channel) => new(channel)
    {
        CurValue = 0,
        State = default,
        MinValue = ChannelBoxCom.MinFollows(channel) ? 0 : channel.MinValue,
        MaxValue = ChannelBoxCom.MaxFollows(channel) ? 0 : channel.MaxValue,
    };

    /// <summary>Returns null for a damaged message, which is then the same only if all of its bytes are.</summary>
    static IMessage? Unpack(Any? packed)
    {
        try { return packed?.Unpack(MessageTypes.Registry); }
        catch (InvalidProtocolBufferException) { return null; }
    }

    static bool ChangesByItself(IMessage message, string field) =>
        (message, field) is (TovixScene, "baseIndex") or (PropExt { IsPlaying: true } or ActorExt { IsPlaying: true }, "progress")
            or (NodeTransform, "ownRotation")   // the rotation again; it may have the opposite sign
            or (CameraNode, "filterPath")   // cleared by looking through the camera
            or (ActorExt { CurMatertialName: "" }, "materialProfiles");   // filled in by opening the material menu
}
