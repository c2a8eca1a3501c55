/*
 * Make picks a factory by the record's type, and the factory has AssetsCom create the node at the
 * given index. Factories read from the record only what creation itself depends on, such as a file
 * path, the kind of light or a camera number. Where such data is missing, they fall back to
 * defaults through Ext and PathOf.
 */
using Google.Protobuf;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>
/// The factory for each node type. It only creates the node, which then restores its own state in <see cref="ArchiveBase.Unpack"/>.
/// </summary>
static class NodeMakers
{
    /// <summary>Each factory takes the record and the index of the new node, or -1 to allocate one.</summary>
    static readonly Dictionary<NodeType, Func<ArchiveNode, int, GoEntity?>> makers = new()
    {
        [NodeType.Actor] = static (record, index) =>
            AssetsCom.Get.AddActorCheckLoad(record.Id, PathOf(record, Ext<ActorExt>(record).FilePath), index),
        [NodeType.Prop] = static (record, index) =>
            AssetsCom.Get.AddPropCheckLoad(record.Id, PathOf(record, Ext<PropExt>(record).FilePath), index),
        [NodeType.Camera] = MakeCamera,
        [NodeType.Light] = static (record, index) => AssetsCom.Get.AddLight(Ext<LightExt>(record).LType, index),
        [NodeType.Scene] = MakeScene,
        [NodeType.Group] = static (_, index) => AssetsCom.Get.AddGroup(index),
        [NodeType.Constraint] = static (_, index) => AssetsCom.Get.AddConstraint(index),
        [NodeType.Quad] = MakeQuad,
        [NodeType.Adsorb] = static (_, index) => AssetsCom.Get.AddAdsorb(index),
        [NodeType.Locator] = static (_, index) => AssetsCom.Get.AddLocator(index),
        [NodeType.Path] = static (_, index) => AssetsCom.Get.AddPath(index),
        [NodeType.Note3D] = static (_, index) => AssetsCom.Get.AddNote3D(index),
    };

    /// <summary>Creates the node for a record. Returns null for an unknown type or a missing package.</summary>
    public static GoEntity? Make(ArchiveNode record, int index) =>
        makers.TryGetValue(record.Type, out var make) ? make(record, index) : null;

    /// <summary>
    /// Falls back to an empty message, so factories can read fields without checking for a missing
    /// extension. Its strings are then "", which leads PathOf to the record's package.
    /// </summary>
    static T Ext<T>(ArchiveNode record) where T : class, IMessage<T>, new() =>
        ProtocalTools.Unpack<T>(record.Ext, $"{record.Type} \"{record.Name}\"") ?? new();

    static string PathOf(ArchiveNode record, string requested) => requested == "" ? record.Package : requested;

    static GoEntity? MakeCamera(ArchiveNode record, int index)
    {
        var number = Ext<VirtualCameraExt>(record).Node?.CameraIndex ?? 0;
        // TryAddId claims the wanted number, or fails if it is taken, and then GetId supplies
        // another. A record asking for 3 gets 3 only while no other camera holds it. Without
        // camera data the wanted number is 0.
        return AssetsCom.Get.AddCamera(ArchiveCamera.indexDic.TryAddId(number) ? number : ArchiveCamera.indexDic.GetId(), index);
    }

    static GoEntity? MakeQuad(ArchiveNode record, int index)
    {
        if (record.FlatQuad != null) return AssetsCom.Get.CreateQuad("", isTop: true, default, index);
        // The order matters: LoadAsset runs only for a request with an id, and AddQuad only once
        // loading has succeeded. Otherwise a plane takes the quad's place, so the record still
        // gets a node.
        return Ext<QuadInfo>(record).Mdf is { Id: not "" } request && AssetsCom.Get.LoadAsset(request.Id, PathOf(record, request.Path))
            ? AssetsCom.Get.AddQuad(request, index)
            : AssetsCom.Get.AddPlane(index);
    }

    static GoEntity? MakeScene(ArchiveNode record, int index)
    {
        var path = PathOf(record, Ext<SceneExt>(record).FilePath);
        // The path is empty only if both the extension and the record's package name none. Such a
        // scene has nothing to load and is created empty under the record's name.
        return path == "" ? AssetsCom.Get.CreateEmptyScene(record.Name, index) : AssetsCom.Get.AddSceneCheckLoad(record.Id, path, index);
    }
}
