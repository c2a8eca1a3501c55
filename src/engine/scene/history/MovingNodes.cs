using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Knows what moves by itself, and what it takes along: whoever plays an animation or is captured, the camera that the view looks through,
/// notes, which turn to it, and all that is tied to one of these. Such movement is no edit, so whoever compares two states of the scene
/// takes it out of them.
/// </summary>
public sealed class MovingNodes
{
    /// <summary>The parts of a node's record that change without an edit.</summary>
    [Flags]
    enum Parts
    {
        None = 0,
        Position = 1,
        Rotation = 2,
        Scale = 4,
        /// <summary>What is relative to the world, such as the point around which a camera orbits.</summary>
        World = 8,
        /// <summary>The offsets of a tie whose object moves, or is being placed, beside a moving bone.</summary>
        Offset = 16,
    }

    /// <summary>What keeps a node beside others.</summary>
    sealed record Link(Transform Follower, Transform?[] Leaders, Parts Driven);

    public static readonly MovingNodes None = new();

    readonly Dictionary<int, Parts> moving = [];   // by the node's index

    /// <param name="captured">Nodes that something moves without commands.</param>
    internal static MovingNodes Find(IEnumerable<ArchiveBase> captured)
    {
        var found = new MovingNodes();
        var nodes = Ring.Get.GetGoEntityComs<ArchiveBase>();
        var movers = nodes.Where(static node => node.MovesByItself).Concat(captured).Select(static node => node.Transform).ToHashSet();
        var links = nodes.Select(LinkOf).OfType<Link>().ToList();
        while (links.RemoveAll(Follows) > 0) { }   // again, because others may follow those that were found
        foreach (var node in nodes)
        {
            if (Moves(node.Transform.Parent)) found.Add(node, Parts.World);
            if (HasMovingOffset(node)) found.Add(node, Parts.Offset);
        }
        return found;

        bool HasMovingOffset(ArchiveBase node) => node switch
        {
            ArchiveConstraint { HasVaryingOffset: true } tie => LeadersOf(tie).Any(leader => Moves(leader)),
            ArchiveAdsorb { Target: { } target } => movers.Contains(target),
            _ => false,
        };

        // Not because of what is below: that moves with the follower, and does not lead it.
        bool Moves(Transform? part, Transform? follower = null) =>
            part != null && part != follower && (movers.Contains(part) || Moves(part.Parent, follower));

        bool Follows(Link link)
        {
            if (!Moves(link.Follower.Parent) && !link.Leaders.Any(leader => Moves(leader, link.Follower))) return false;
            movers.Add(link.Follower);
            found.Add(link.Follower.Get<ArchiveBase>()!, link.Driven | Parts.World);
            return true;
        }
    }

    static Link? LinkOf(ArchiveBase node) => node switch
    {
        ArchiveCamera { HasTarget: true } camera => new(camera.Transform, [camera.targetTran], Parts.None),
        ArchiveConstraint { Target: { } target } tie when DrivenBy(tie) is not Parts.None and var parts =>
            new(target, LeadersOf(tie), parts),
        _ => null,
    };

    static Transform?[] LeadersOf(ArchiveConstraint tie) =>
        [.. tie.Sources.Where(static source => source.Value > 0).Select(static source => Ring.Get.GetGoEntity(source.CstIndex)?.Transform)];

    static Parts DrivenBy(ArchiveConstraint tie) => Parts.None
        | (tie.Drives(ConstraintType.CstParent) ? Parts.Position | Parts.Rotation : Parts.None)
        | (tie.Drives(ConstraintType.CstPos) ? Parts.Position : Parts.None)
        | (tie.Drives(ConstraintType.CstRot) || tie.Drives(ConstraintType.CstAim) ? Parts.Rotation : Parts.None)
        | (tie.Drives(ConstraintType.CstScale) ? Parts.Scale : Parts.None);

    void Add(ArchiveBase node, Parts parts) => moving[node.index] = moving.GetValueOrDefault(node.index) | parts;

    /// <summary>Whether something else moves the node, directly or with what is around it.</summary>
    public bool Takes(int index) => moving.ContainsKey(index);

    /// <summary>A copy of the scene in which everything that moves by itself is where it was in an earlier one.</summary>
    public TovixScene Settle(TovixScene scene, TovixScene earlier)
    {
        if (moving.Count == 0) return scene;
        var before = new Dictionary<int, ArchiveNode>();
        NodeNumbers.Visit(earlier.Nodes, record => before[record.Index] = record);
        var settled = scene.Clone();
        NodeNumbers.Visit(settled.Nodes, record =>
        {
            if (before.TryGetValue(record.Index, out var known)) Settle(record, known);
        });
        return settled;
    }

    /// <summary>Gives a record the places of an earlier one, as far as the node has moved by itself.</summary>
    public void Settle(ArchiveNode record, ArchiveNode earlier)
    {
        if (!moving.TryGetValue(record.Index, out var parts) || record.Type != earlier.Type) return;
        switch (record.Type)
        {
            case NodeType.Actor:
                var ext = record.Ext.Unpack<ActorExt>();
                SettlePlace(ext.Parent, earlier.Ext.Unpack<ActorExt>().Parent);
                record.Ext = Any.Pack(ext);
                return;
            case NodeType.Camera:
                SettleView(record, earlier);
                break;
            case NodeType.Locator:
                record.Ext = earlier.Ext;
                break;
            case NodeType.Constraint when parts.HasFlag(Parts.Offset):
                SettleConstraint(record, earlier);
                break;
            case NodeType.Adsorb when parts.HasFlag(Parts.Offset):
                SettleAttachment(record, earlier);
                break;
        }
        SettlePlace(record.Root, earlier.Root);

        // In a file, the local place stands beside the one in the world if they differ.
        void SettlePlace(NodeTransform? place, NodeTransform? before)
        {
            if (place == null || before == null) return;
            if (record.Local != null)
            {
                TakeOver(record.Local, earlier.Local ?? before, parts);
                parts = Parts.Position | Parts.Rotation | Parts.Scale;
            }
            TakeOver(place, before, parts);
        }
    }

    static void SettleConstraint(ArchiveNode record, ArchiveNode earlier)
    {
        var info = record.Ext.Unpack<ConstraintInfo>();
        foreach (var (now, before) in Sliders(info).Zip(Sliders(earlier.Ext.Unpack<ConstraintInfo>())))
        {
            now.PosOffset = before.PosOffset;
            now.QuaOffset = before.QuaOffset;
        }
        record.Ext = Any.Pack(info);

        static IEnumerable<ConstraintSlider> Sliders(ConstraintInfo info) => info.Nodes.SelectMany(static node => node.Sliders);
    }

    static void SettleAttachment(ArchiveNode record, ArchiveNode earlier)
    {
        var ext = record.Ext.Unpack<AdsorbExt>();
        foreach (var (now, before) in ext.Node.Infos.Zip(earlier.Ext.Unpack<AdsorbExt>().Node.Infos))
        {
            now.PosOffset = before.PosOffset;
            now.AngleOffset = before.AngleOffset;
        }
        record.Ext = Any.Pack(ext);
    }

    static void TakeOver(NodeTransform place, NodeTransform before, Parts parts)
    {
        if (parts.HasFlag(Parts.Position)) place.Position = before.Position;
        if (parts.HasFlag(Parts.Rotation)) place.Rotation = before.Rotation;
        if (parts.HasFlag(Parts.Scale)) place.Scale = before.Scale;
    }

    // A target camera turns to its target, which may move alone.
    static void SettleView(ArchiveNode camera, ArchiveNode earlier)
    {
        var ext = camera.Ext.Unpack<VirtualCameraExt>();
        ext.Node.TPos = earlier.Ext.Unpack<VirtualCameraExt>().Node.TPos;
        camera.Ext = Any.Pack(ext);
        if (camera.Frame is not { Nodes: [var body, _] } || earlier.Frame is not { Nodes: [var bodyBefore, var targetBefore] }) return;
        body.Rotation = bodyBefore.Rotation;
        camera.Frame.Nodes[1] = targetBefore;
    }
}
