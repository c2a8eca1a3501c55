using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;

namespace Tovix3;

/// <summary>Everything that an edit can change about one node: its record, and its place among the other nodes.</summary>
sealed record NodeState
{
    public required ArchiveNode Record { get; init; }
    public Placement Placement { get; init; }

    /// <summary>The index of the nearest node above, or 0, and the path from there to the parent, which may be a bone.</summary>
    public int Parent { get; init; }
    public string ParentPath { get; init; } = "";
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

    /// <summary>The number of the edit that led to this state, and of the one that last moved the node, if that is a camera.</summary>
    public long Edit { get; init; }
    public long Move { get; init; }

    /// <summary>Returns null for a node that is not saved.</summary>
    public static NodeState? Of(ArchiveBase node)
    {
        if (node.ArchiveForFile() is not { } record) return null;
        record.Index = node.index;
        record.Name = node.Object.Name;
        record.TranInfo = node.tranInfo.Clone();
        if (node is ArchiveScene) record.Ext = WithoutLighting(record.Ext);
        var parent = node.Transform.Parent;
        var parentNode = parent?.Object.Above<ArchiveBase>();
        return new()
        {
            Record = record,
            Placement = Placement.Of(node.Transform),
            Parent = parentNode?.index ?? 0,
            ParentPath = parentNode == null ? "" : TovixUtils.GetPathNameInParent(parent!, parentNode.Transform),
            Order = parent == null ? 0 : node.Transform.Index,
            Members = node is INodeHolder ? MembersOf(node) : [],
            IsSceneChild = node.isSceneChild,
            IsFileRoot = node is ArchiveScene { isFileRoot: true },
            IsViewpoint = MovesWithView(node),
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

    public static List<ArchiveBase>? MemberList(ArchiveBase node) =>
        (node as ArchiveGroup)?.members ?? (node as ArchiveScene)?.sceneObjects;

    static int[] MembersOf(ArchiveBase node) => [.. MemberList(node)!.Where(IsSaved).Select(static member => member.index)];

    // Only ties and paths can be without a record. A tie may outlive the object that it held.
    static bool IsSaved(ArchiveBase node) =>
        node.Alive() && (node is not (ArchiveAdsorb or ArchiveConstraint or ArchivePath) || node.ArchiveForFile() != null);

    static bool MovesWithView(ArchiveBase node) => node switch
    {
        ArchiveCamera camera => camera.IsCurrent || camera.cameraIndex == 0,
        ArchiveLocator { isCameraTarget: true } => CameraCom.Get.Current?.targetTran == node.Transform,
        _ => false,
    };

    /// <summary>Whether the node itself can take over this state, or has to be created anew.</summary>
    public bool Fits(ArchiveBase node) => node.nodeType == Record.Type && node switch
    {
        ArchiveAdsorb => false,
        ArchiveQuad quad => quad.id == Record.Id && quad.Get<QuadComponent>()!.Is3D == (Record.FlatQuad == null),
        _ => true,
    };

    /// <summary>This state as the successor of an earlier one, with the number of the edit between them if there was any.</summary>
    public NodeState Follow(NodeState earlier, long edit)
    {
        var isTied = Parent == earlier.Parent && ParentPath == earlier.ParentPath && IsSceneChild == earlier.IsSceneChild
            && Members.AsSpan().SequenceEqual(earlier.Members);
        if (isTied && Record.Equals(earlier.Record))
            return Order == earlier.Order && IsViewpoint == earlier.IsViewpoint && MovesOfView == earlier.MovesOfView
                ? earlier : earlier with { Order = Order, IsViewpoint = IsViewpoint, MovesOfView = MovesOfView };
        var unmoved = KeepPanelState(Record, earlier.Record);
        var isLookingAround = (IsViewpoint || earlier.IsViewpoint) && MovesOfView == earlier.MovesOfView;
        var hasMoved = !isLookingAround && !SceneComparer.AreSame(unmoved, Record) && Record.Type != NodeType.Actor;
        var isEdited = hasMoved || !isTied || !SceneComparer.AreSame(earlier.Record, unmoved);
        return this with { Edit = isEdited ? edit : earlier.Edit, Move = hasMoved ? edit : earlier.Move };
    }

    /// <summary>This state without undoing what happened to the node's viewpoint since.</summary>
    public NodeState KeepViewpoint(NodeState current) => Move != current.Move ? this
        : this with { Record = KeepPanelState(Record, current.Record), Placement = IsCamera ? current.Placement : Placement };

    /// <summary>Whether both are states of a camera that are alike in everything but their numbers.</summary>
    public bool IsSameView(NodeState? other) => other != null && Record.Type == NodeType.Camera
        && (Parent, ParentPath, IsSceneChild) == (other.Parent, other.ParentPath, other.IsSceneChild)
        && SceneComparer.AreSame(Record, other.Record);

    bool IsCamera => Record.Type is NodeType.Camera or NodeType.Locator;

    /// <summary>A copy of the record, in which everything that is no edit of the scene has the value of another record.</summary>
    static ArchiveNode KeepPanelState(ArchiveNode record, ArchiveNode other)
    {
        if (record.Type is not (NodeType.Actor or NodeType.Camera or NodeType.Locator)) return record;
        record = record.Clone();
        switch (record.Type)
        {
            case NodeType.Actor:
                var figure = record.Ext.Unpack<ActorExt>();
                var otherFigure = other.Ext.Unpack<ActorExt>();
                figure.QuickDisplay.Clear();
                figure.QuickDisplay.Add(otherFigure.QuickDisplay);
                figure.QuickSelect.Clear();
                figure.QuickSelect.Add(otherFigure.QuickSelect);
                figure.IsShowIK = otherFigure.IsShowIK;
                figure.IsShowFK = otherFigure.IsShowFK;
                record.Ext = Any.Pack(figure);
                break;
            case NodeType.Camera:
                var camera = record.Ext.Unpack<VirtualCameraExt>();
                camera.Node.TPos = other.Ext.Unpack<VirtualCameraExt>().Node.TPos;
                record.Ext = Any.Pack(camera);
                record.Root = other.Root;
                record.Frame = other.Frame;
                break;
            case NodeType.Locator:
                record.Ext = other.Ext;
                record.Root = other.Root;
                break;
        }
        return record;
    }
}
