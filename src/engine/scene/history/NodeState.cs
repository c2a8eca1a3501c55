using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Everything that an edit can change about one node: its record, and its place among the other nodes. Unlike in a file, every record is
/// relative to the parent and names it.
/// </summary>
sealed record NodeState
{
    static readonly FieldMask.MergeOptions replaceFields = new()
    {
        ReplaceMessageFields = true,
        ReplacePrimitiveFields = true,
        ReplaceRepeatedFields = true,
    };

    public required ArchiveNode Record { get; init; }

    /// <summary>The position among its siblings.</summary>
    public int Order { get; init; }

    /// <summary>The indexes of the members of a group or scene set.</summary>
    public int[] Members { get; init; } = [];
    public bool IsSceneChild { get; init; }
    public bool IsFileRoot { get; init; }

    /// <summary>Whether the node moves with the view: the camera that the view looks through, and that camera's target.</summary>
    public bool IsViewpoint { get; init; }
    /// <summary>How often that camera was moved by an edit.</summary>
    public int MovesOfView { get; init; }

    /// <summary>Returns null for a node that is not saved.</summary>
    public static NodeState? Of(ArchiveBase node)
    {
        if (node.ArchiveForFile() is not { } record) return null;
        record.Index = node.index;
        record.Name = node.Object.Name;
        record.TranInfo = node.tranInfo.Clone();
        if (node is ArchiveScene) record.Ext = WithoutLighting(record.Ext);
        var parent = node.Transform.Parent;
        if (parent?.Object.Above<ArchiveBase>() is { } parentNode)
        {
            record.Object = parentNode.index;
            record.ParentPath = TovixUtils.GetPathNameInParent(parent, parentNode.Transform);
        }
        return new()
        {
            Record = record,
            Order = parent == null ? 0 : node.Transform.Index,
            Members = node is INodeHolder holder ? [.. holder.Members.Where(IsSaved).Select(static member => member.index)] : [],
            IsSceneChild = node.isSceneChild,
            IsFileRoot = node is ArchiveScene { isFileRoot: true },
            IsViewpoint = node is ArchiveCamera { MovesByItself: true } or ArchiveLocator { IsViewTarget: true },
            MovesOfView = (node as ArchiveCamera)?.MovesOfView ?? 0,
        };
    }

    // The surroundings have an entry of their own in the history.
    static Any WithoutLighting(Any packed)
    {
        var ext = packed.Unpack<SceneExt>();
        ext.GiSettings.Clear();
        return Any.Pack(ext);
    }

    // Only ties and paths can be without a record. A tie may outlive the object that it held.
    static bool IsSaved(ArchiveBase node) =>
        node.Alive() && (node is not (ArchiveAdsorb or ArchiveConstraint or ArchivePath) || node.ArchiveForFile() != null);

    /// <summary>Whether the node itself can take over this state, or has to be created anew.</summary>
    public bool Fits(ArchiveBase node) => node.nodeType == Record.Type && node switch
    {
        ArchiveAdsorb => false,
        ArchiveQuad quad => quad.id == Record.Id && quad.Get<QuadComponent>()!.Is3D == (Record.FlatQuad == null),
        _ => true,
    };

    bool IsCamera => Record.Type is NodeType.Camera or NodeType.Locator;

    /// <summary>This state as if the node had not moved by itself since an earlier one.</summary>
    public NodeState Settled(MovingNodes moving, NodeState earlier)
    {
        if (!moving.Takes(Record.Index)) return this;
        var record = Record.Clone();
        moving.Settle(record, earlier.Record);
        return this with { Record = record, MovesOfView = earlier.MovesOfView };
    }

    /// <summary>Whether there was an edit since an earlier state. Looking around is none, nor is choosing the handles to show.</summary>
    public bool IsEdited(NodeState earlier) => !HasSameMembership(earlier) || !Record.Equals(earlier.Record)
        && (HasMoved(earlier) || !SceneComparer.AreSame(earlier.Record, WithPanelState(earlier.Record)));

    /// <summary>Whether nobody can tell this state from another one.</summary>
    public bool Matches(NodeState other) => HasSameMembership(other) && SceneComparer.AreSame(Record, other.Record);

    bool HasSameMembership(NodeState other) =>
        IsSceneChild == other.IsSceneChild && Members.AsSpan().SequenceEqual(other.Members);

    /// <summary>Whether an edit has moved the camera, or the target of one.</summary>
    public bool HasMoved(NodeState earlier) => IsCamera
        && (!IsViewpoint && !earlier.IsViewpoint || MovesOfView != earlier.MovesOfView)
        && !SceneComparer.AreSame(Record, WithPanelState(earlier.Record));

    /// <summary>
    /// This state with the viewpoint of another one, if it is that of a camera. A target camera and a free one keep it in different parts.
    /// </summary>
    public NodeState WithViewpoint(NodeState other) =>
        IsCamera && IsTargetCamera == other.IsTargetCamera ? this with { Record = WithPanelState(other.Record) } : this;

    /// <summary>Whether a camera, or the target of one, is in the same place.</summary>
    public bool HasSameView(NodeState other) =>
        SceneComparer.AreSame(Record.Root, other.Record.Root) && SceneComparer.AreSame(Record.Frame, other.Record.Frame);

    bool IsTargetCamera => Record.Type == NodeType.Camera && Record.Ext.Unpack<VirtualCameraExt>().Node.IsTargetCamera;

    /// <summary>A copy of the record, in which everything that is no edit of the scene has the value of another record.</summary>
    ArchiveNode WithPanelState(ArchiveNode other)
    {
        var record = Record.Clone();
        switch (record.Type)
        {
            case NodeType.Actor:
                CopyFields<ActorExt>("quickDisplay", "quickSelect", "isShowIK", "isShowFK");
                break;
            case NodeType.Camera:
                CopyFields<VirtualCameraExt>("node.tPos");
                record.Root = other.Root;
                record.Frame = other.Frame;
                break;
            case NodeType.Locator:
                record.Ext = other.Ext;
                record.Root = other.Root;
                break;
        }
        return record;

        void CopyFields<T>(params string[] paths) where T : IMessage, new()
        {
            var ext = record.Ext.Unpack<T>();
            new FieldMask { Paths = { paths } }.Merge(other.Ext.Unpack<T>(), ext, replaceFields);
            record.Ext = Any.Pack(ext);
        }
    }
}
