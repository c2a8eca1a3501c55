using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using Tovix3.TxCamera;
using VuVOD;

namespace Tovix3;

// Creating nodes that need no package. An index of -1 allocates a new one; the methods return null if the index is in use.
public sealed partial class AssetsCom
{
    internal const string BuiltInAssetId = "1";

    /// <summary>Assigns the node its index and registers it. Every node is created through this method.</summary>
    public GoEntity? CreateEntity(SceneObject obj, ArchiveBase ar, string id, int index)
    {
        if (index == -1) index = ArchiveCom.Get.AddBaseIndex();
        ar.Init(id, index);
        return Ring.Get.AddGoEntity(obj, index);
    }

    /// <summary>Returns the existing camera with that number, or creates it.</summary>
    public GoEntity? AddCamera(int cameraIndex, int index = -1)
    {
        if (CameraCom.FindByIndex(cameraIndex) is { } existing) return existing.Get<GoEntity>();
        ArchiveCamera.indexDic.TryAddId(cameraIndex);   // new cameras have already reserved their number
        var camera = Instantiate(NodeTemplates.Camera);
        camera.Name = "c_" + cameraIndex;
        var node = camera.Add<ArchiveCamera>();
        node.Init(cameraIndex);
        if (node.IsBuiltIn)
        {
            camera.Transform.LocalPosition = new(-3.01f, 3.23f, 7.52f);
            camera.Transform.LocalEuler = new(15.396f, 158.168f, 0);
        }
        camera.Add<VirtualCamera>();
        return RegisterNode(node, index);
    }

    public GoEntity? AddLight(TXLightType t, int index = -1)
    {
        if (!ProtocalTools.IsKnown(t)) return null;
        var light = Instantiate(NodeTemplates.Light);
        light.Active = true;
        var node = light.Add<ArchiveLight>();
        node.Init(t);
        return RegisterNode(node, index);
    }

    public GoEntity? AddGroup(int index = -1) => RegisterNode(new SceneObject().Add<ArchiveGroup>(), index);
    public GoEntity? AddConstraint(int index = -1) => RegisterNode(new SceneObject().Add<ArchiveConstraint>(), index);
    public GoEntity? AddAdsorb(int index = -1) => RegisterNode(new SceneObject().Add<ArchiveAdsorb>(), index);
    public GoEntity? AddLocator(int index = -1) => RegisterNode(Instantiate(NodeTemplates.Locator).Add<ArchiveLocator>(), index);
    public GoEntity? AddPath(int index = -1) => RegisterNode(Instantiate(NodeTemplates.Path).Add<ArchivePath>(), index);

    public GoEntity? AddNote3D(int index = -1)
    {
        var note = Instantiate(NodeTemplates.Note);
        return CreateEntity(note, note.Add<ArchiveNote3D>(), BuiltInAssetId, index);
    }

    public GoEntity? AddPlane(int index = -1)
    {
        var plane = Instantiate(NodeTemplates.Quad);
        return CreateEntity(plane, plane.Add<ArchiveQuad>(), BuiltInAssetId, index);
    }

    public GoEntity? AddPlane(Vector3 pos, Quaternion r, float s, int index = -1)
    {
        if (AddPlane(index) is not { } plane) return null;
        plane.Transform.Position = pos;
        plane.Transform.Rotation = r;
        plane.Transform.LocalScale = new(s, s, 1);
        return plane;
    }

    /// <summary>Adds a 2D image over or under the view. <paramref name="rect"/> is in pixels.</summary>
    public GoEntity? CreateQuad(string path, bool isTop, Rect rect, int index = -1)
    {
        var image = Templates.Make(NodeTemplates.FlatQuad, null)!.Object;
        var node = image.Add<ArchiveQuad>();
        image.Get<QuadComponent>()!.Init2D(path, isTop, rect);
        return RegisterNode(node, index);
    }

    /// <summary>Adds a distant plane in the centre of the view, half as wide as the window.</summary>
    public GoEntity? AddEmptyPlane()
    {
        var camera = LayerCom.Get.cameraDeputy;
        var width = (int)Screen.Size.X;
        var height = (int)Screen.Size.Y;
        var distance = camera.Far - 100;
        var row = (height - width) / 2;
        var size = Vector3.Distance(camera.ToWorld(new(width / 4, row), distance), camera.ToWorld(new(0.75f * width, row), distance));
        return AddPlane(camera.ToWorld(new(width / 2, height / 2), distance), camera.Transform.Rotation, size);
    }

    /// <summary>Adds a background node without a model.</summary>
    public GoEntity? CreateEmptyScene(string id, int index = -1)
    {
        var background = new SceneObject(id + "_parent");
        return CreateEntity(background, background.Add<ArchiveScene>(), id, index);
    }

    // The statistics are sent first, so they do not include the new node. Restored nodes are reported when all are complete.
    GoEntity? RegisterNode(ArchiveBase node, int index, string id = BuiltInAssetId)
    {
        if (!ArchiveCom.Get.isRestoring) SendGetProjectInfoMsg();
        return CreateEntity(node.Object, node, id, index);
    }

    static SceneObject Instantiate(string template) => Resources.Load<SceneObject>(template)!.Copy();
}
