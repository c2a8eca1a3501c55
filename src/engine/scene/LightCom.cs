using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>Handles the light commands and answers queries about the scene's lights.</summary>
public sealed class LightCom : ComSingleton<LightCom>
{
    protected override void Created()
    {
        On<CreateLight>(Method.CreateLight, OnCreateLight, needsScene: true);
        On<CopyLight>(Method.CopyLight, request => CopyLight(request.LightIndex));
        On<GetLightNodeList>(Method.GetLightNodeList, OnGetLightNodeList);
        On<EditLightNode>(Method.EditLightNode, request => EditLight(request.Node));
    }

    void OnCreateLight(CreateLight request)
    {
        if (CreateLightObj(request.LType) is not { } light) return;
        var aim = Vector3.UnitY;
        light.Transform.Position = FreePlace.ForAimed(light.Transform, ref aim);
        if (request.LType != TXLightType.Directional) light.Transform.LookAt(aim);
        AssetsCom.PlaceNewAimed(light);
    }

    void OnGetLightNodeList(GetLightNodeList request)
    {
        Log.Info("获取灯光集合");
        request.NodeList.Add(GetLightIds().Select(static light => light.GetLightData()));
        ProtocalTools.SendProtocal(Method.GetLightNodeList, request);
    }

    public GoEntity? CreateLightObj(TXLightType t) => AssetsCom.Get.AddLight(t);

    /// <summary>Copies a light in place and gives the copy its own number and name. Returns null if no light has that number.</summary>
    public GoEntity? CopyLight(int lightIndex)
    {
        Log.Info("复制灯光" + Object.Name);
        return LightAt(lightIndex) is { } source ? AssetsCom.Get.CopyAsset(source)?.Get<GoEntity>() : null;
    }

    public void EditLight(LightNode? node)
    {
        if (node != null && LightAt(node.LightIndex) is { } light)
        {
            if (ProtocalTools.IsKnown(node.LType)) light.curNode = node;
        }
        else Log.Warn("EditLightNode found no such light; GetLightNodeList has them");
    }

    ArchiveLight? LightAt(int lightIndex) => GetLightIds().Find(light => light.lightIndex == lightIndex);

    public void DeleteLight(string name)
    {
        Log.Info("删除灯光" + name);
        if (GetLightIds().FindLast(light => light.Object.Name == name) is not { } light) return;
        light.Delete();
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
    }

    public List<ArchiveLight> GetLightIds() => Ring.Get.GetGoEntityComs<ArchiveLight>();

    /// <summary>The brightest directional light with a positive intensity. The lowest number wins a tie.</summary>
    public Light? GetMainLight() => GetLightIds()
        .Where(static node => node.thisLight is { Kind: LightKind.Directional, Intensity: > 0 })
        .OrderByDescending(static node => node.thisLight.Intensity)
        .ThenBy(static node => node.lightIndex)
        .FirstOrDefault()?.thisLight;

    /// <summary>The settings of all lights, with the selected one marked.</summary>
    public List<LightNode> GetLightNodes()
    {
        var selected = ArchiveCom.SelectedNode;
        return GetLightIds().ConvertAll(light => new LightNode(light.GetLightData()) { Is3DFocus = light == selected });
    }

    /// <summary>The settings of the light with the given node index, or null if there is none.</summary>
    public LightNode? GetLightNode(int objId) => GetLightIds().FindLast(light => light.index == objId)?.GetLightData();
}
