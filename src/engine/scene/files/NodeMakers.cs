using Google.Protobuf;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// How a record becomes a node again: one line for each kind. The node restores the rest itself, in
/// <see cref="ArchiveBase.Unpack"/>.
/// </summary>
static class NodeMakers
{
    /// <summary>Gets the record and the index of the new node, -1 for the next free one.</summary>
    static readonly Dictionary<NodeType, Func<ArchiveNode, int, GoEntity?>> makers = new()
    {
        [NodeType.Actor] = static (nd, index) => AssetsCom.Get.AddActorCheckLoad(nd.Id, Ext<ActorExt>(nd).FilePath, index),
        [NodeType.Prop] = static (nd, index) => AssetsCom.Get.AddPropCheckLoad(nd.Id, Ext<PropExt>(nd).FilePath, index),
        [NodeType.Camera] = static (nd, index) => AssetsCom.Get.AddCamera(FreeCamera(Ext<VirtualCameraExt>(nd).Node?.CameraIndex ?? 0), index),
        [NodeType.Light] = static (nd, index) => AssetsCom.Get.AddLight(Ext<LightExt>(nd).LType, index),
        [NodeType.Scene] = MakeScene,
        [NodeType.Group] = static (_, index) => AssetsCom.Get.AddGroup(index),
        [NodeType.Constraint] = static (_, index) => AssetsCom.Get.AddConstraint(index),
        [NodeType.Quad] = static (nd, index) => Ext<QuadInfo>(nd).Mdf is { Id: not "" } made && AssetsCom.Get.LoadAsset(made.Id, made.Path) ? AssetsCom.Get.AddQuad(made, index) : AssetsCom.Get.AddPlane(index),
        [NodeType.Adsorb] = static (_, index) => AssetsCom.Get.AddAdsorb(index),
        [NodeType.Locator] = static (_, index) => AssetsCom.Get.AddLocator(index),
        [NodeType.Path] = static (_, index) => AssetsCom.Get.AddPath(index),
        [NodeType.Note3D] = static (_, index) => AssetsCom.Get.AddNote3D(index),
    };

    /// <summary>Null for kinds that nothing makes, and when the package is missing.</summary>
    public static GoEntity? Make(ArchiveNode record, int index) => makers.TryGetValue(record.Type, out var make) ? make(record, index) : null;

    static T Ext<T>(ArchiveNode record) where T : class, IMessage<T>, new() => ProtocalTools.Unpack<T>(record.Ext, $"{record.Type} \"{record.Name}\"") ?? new();

    static GoEntity? MakeScene(ArchiveNode record, int index)
    {
        var path = Ext<SceneExt>(record).FilePath;
        if (path == "") return AssetsCom.Get.CreateEmptyScene(record.Name, index);
        if (!AssetsCom.Get.LoadAsset(record.Id, path) || AssetsCom.Get.AddScene(record.Id, index) is not { } entity) return null;
        entity.Get<ArchiveScene>()!.filePath = path;
        return entity;
    }

    /// <summary>The stored number, or the lowest that no camera has.</summary>
    static int FreeCamera(int wanted)
    {
        var taken = Ring.Get.GetGoEntities<ArchiveCamera>().Select(static e => e.Get<ArchiveCamera>()!.cameraIndex).ToHashSet();
        if (!taken.Contains(wanted)) return wanted;
        var free = 0;
        while (taken.Contains(free)) free++;
        return free;
    }
}
