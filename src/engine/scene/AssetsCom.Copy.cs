using System.Numerics;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

// Copying and replacing nodes, and creating them from stored records.
public sealed partial class AssetsCom
{
    const float SamePlaceMetres = 0.01f;

    /// <summary>Copies a node with everything that it holds. Returns null for node types that cannot be copied.</summary>
    public ArchiveBase? CopyAsset(ArchiveBase original) => CopyAssets([original]).FirstOrDefault();

    public GoEntity? CopyQuad(ArchiveQuad oldQuad) => CopyAsset(oldQuad)?.Get<GoEntity>();

    /// <summary>Copies several nodes with everything that they hold. Leaves out those of a type that cannot be copied.</summary>
    public List<ArchiveBase> CopyAssets(IEnumerable<ArchiveBase> originals)
    {
        using var own = TemporaryMode.SuspendAll();
        return NodeCopier.Copy([.. originals.Where(static original =>
            original is ArchiveActor or ArchiveProp or ArchiveScene or ArchiveCamera or ArchiveLight or ArchiveGroup or ArchiveQuad)]);
    }

    /// <summary>Creates a node that the user saved earlier. Returns null if its package is missing.</summary>
    public ArchiveBase? LoadDiyArchiveNode(ArchiveNode node) =>
        node.Type is NodeType.Actor or NodeType.Prop or NodeType.Quad or NodeType.Scene
            ? ArchiveCom.Get.CreateStoredNode(node)?.Get<ArchiveBase>()
            : null;

    /// <summary>
    /// Adds an object of the user's own library where it was stored. If one like it stands there, which would hide the new one, it gets a
    /// place of its own.
    /// </summary>
    public void AddSelfMade(ArchiveNode record)
    {
        var mainLight = LightCom.Get.GetMainLight();   // before the record brings others
        if (LoadDiyArchiveNode(record) is not { Transform: not RectNode } node) return;
        if (node is ArchiveScene)
        {
            // A stored scene is a set that contains its background.
            var profiles = node.Object.AllBelow<ArchiveScene>(hidden: true).Select(ProfileOf).OfType<TovixSceneProfile>();
            if (profiles.LastOrDefault() is { } profile) StoreSkyInCameras(profile);
            var sun = SunOf(node.Object);
            mainLight?.Enabled = AdoptSun(mainLight, node.Object);
            if (mainLight != null) sun?.Get<ArchiveLight>()?.Delete();
            return;
        }
        var isFigure = node is ArchiveActor;
        if (!IsPlaceTaken(node))
            Framing.Reveal(isFigure ? Framing.FigureBox(node.Transform.Position) : TovixUtils.CalculateBounds(node.Transform));
        else if (isFigure) PlaceFigure(node.Get<GoEntity>()!);
        else PlaceNewProp(node.Get<GoEntity>()!);
        ConstraintCom.Get.Evaluate();   // what a figure holds comes along
    }

    TovixSceneProfile? ProfileOf(ArchiveScene background) => GetAsset(background.id)?.bundle.Load<TovixSceneProfile>(SceneProfile);

    static bool IsPlaceTaken(ArchiveBase node) => Ring.Get.GetGoEntities<ArchiveBase>().Any(other =>
        other.Get<ArchiveBase>() is { } standing && standing != node && standing.nodeType == node.nodeType
        && Vector3.Distance(standing.Transform.Position, node.Transform.Position) < SamePlaceMetres);

    /// <summary>Replaces the selected figure or prop with one of the user's own library.</summary>
    public void ReplaceWithSelfMade(ArchiveNode record)
    {
        if (NodeToReplace() is not { } original || original.nodeType != record.Type) return;
        record = record.Clone();
        record.Nodes.Clear();   // it takes over what the original holds
        switch (LoadDiyArchiveNode(record))
        {
            case ArchiveActor actor: actor.OnReplace((ArchiveActor)original, keepsMaterials: true); break;
            case ArchiveProp prop: prop.OnReplace((ArchiveProp)original, keepsSize: true); break;
        }
    }

    /// <summary>Replaces a node with another of the same type. The request's type only chooses the kind of camera.</summary>
    void ReplaceObject(ReplaceObject request)
    {
        switch (NodeToReplace(request.Object))
        {
            case null:
                return;
            case ArchiveActor original:
                if (AddActorCheckLoad(request.Id, request.Path) is not { } actor) return;
                actor.Get<ArchiveActor>()!.OnReplace(original);
                break;
            case ArchiveProp original:
                if (AddPropCheckLoad(request.Id, request.Path) is not { } prop) return;
                prop.Get<ArchiveProp>()!.OnReplace(original);
                break;
            case ArchiveCamera camera when request.Id == "":   // no package can take its place
                camera.OnReplace(request.OperType == Tovix3.ReplaceObject.Types.OperType.ReplaceTargetCamera);
                break;
            case ArchiveLight light when Enum.TryParse<TXLightType>(request.Id, out var kind) && Enum.GetName(kind) == request.Id:
                light.OnReplace(kind);
                break;
            case var other:
                Log.Warn($"ReplaceObject cannot put \"{request.Id}\" in the place of {other.Object.Name}, a {other.nodeType}");
                return;
        }
        request.OperType = Tovix3.ReplaceObject.Types.OperType.ReplaceFinish;
        ProtocalTools.SendProtocal(Method.ReplaceObject, request);
    }

    /// <param name="index">0 for the selected node.</param>
    static ArchiveBase? NodeToReplace(int index = 0)
    {
        if ((index == 0 ? ArchiveCom.SelectedNode : Ring.Get.GetGoEntity(index)?.Get<ArchiveBase>()) is not { } node)
        {
            Log.Warn("There is no such object to replace; SceneSnapshot lists them, and SelectObject chooses one");
            return null;
        }
        return ObjSelectCom.IsEditable(node) ? node : null;
    }

    void AddNewQuad(ModifyQuad request)
    {
        if (!request.IsNew)
        {
            // An image that exists carries out the request itself.
            if (Ring.Get.GetGoEntity(request.Index)?.Get<QuadComponent>() == null) Log.Warn($"There is no image {request.Index}");
            return;
        }
        if (!LoadAsset(request.Id, request.Path)) Log.Warn("AddQuad Cant Find : " + request.Path);
        else if (request.Is3D || request.Position == null)
        {
            if (AddQuad(request, -1) is { } quad && Request.Sender != Sender.Host) PlaceNewProp(quad);
        }
        else CreateQuad("", request.IsTop, default)?.Get<QuadComponent>()!.Init2D(request);
    }

    /// <summary>Adds a picture whose frame or shape comes from a package. Returns null if the package is not loaded.</summary>
    public GoEntity? AddQuad(ModifyQuad msg, int index)
    {
        if (GetAsset(msg.Id)?.GetModelResource()?.Copy() is not { } quad) return null;
        TovixUtils.ChangeSelfAndChildLayer(quad.Transform, SceneLayers.Quad);
        TovixObject.AddColliders(quad);
        var node = quad.Add<ArchiveQuad>(q => q.mdf = msg);
        quad.Get<QuadComponent>()!.Init3D(msg.Tex?.Path ?? "");
        node.SetUUID(msg.Uuid);
        node.SetAssetPath(msg.Path);
        return RegisterNode(node, index, msg.Id);
    }
}
