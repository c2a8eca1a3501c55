using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3;

/// <summary>The lights of the scene, and the commands about them.</summary>
public sealed class LightCom : ComSingleton<LightCom>
{
    protected override void Created()
    {
        On<CreateLight>(Method.CreateLight, OnCreateLight);
        On<CopyLight>(Method.CopyLight, request => CopyLight(request.LightIndex));
        On<GetLightNodeList>(Method.GetLightNodeList, OnGetLightNodeList);
        On<EditLightNode>(Method.EditLightNode, request => { if (request.Node != null) EditLight(request.Node); });
    }

    void OnCreateLight(CreateLight request)
    {
        if (CreateLightObj(request.LType) is { } light) AssetsCom.PlaceNew(light, () => AssetsCom.SelectNew(light, always: true));
    }

    void OnGetLightNodeList(GetLightNodeList request)
    {
        Log.Info("获取灯光集合");
        request.NodeList.Add(GetLightIds().Select(static light => light.GetLightData()));
        ProtocalTools.SendProtocal(Method.GetLightNodeList, request);
    }

    public GoEntity? CreateLightObj(TXLightType t) => AssetsCom.Get.AddLight(t);

    /// <summary>Stands exactly on the old one, with a number and name of its own. Null when no light has that number.</summary>
    public GoEntity? CopyLight(int lightIndex)
    {
        Log.Info("复制灯光" + Object.Name);
        return GetLightIds().FindLast(light => light.lightIndex == lightIndex) is { } source ? AssetsCom.Get.CopyAsset(source)?.Get<GoEntity>() : null;
    }

    public void EditLight(LightNode node) => Ring.Get.Execute<ArchiveLight>(light =>
    {
        if (light.lightIndex == node.LightIndex) light.curNode = node;
    });

    public void DeleteLight(string name)
    {
        Log.Info("删除灯光" + name);
        if (GetLightIds().FindLast(light => light.Object.Name == name) is not { } light) return;
        light.Delete();
        ModelSublineCom.Get.SetTarget(null, null, updatePos: true);
    }

    public List<ArchiveLight> GetLightIds()
    {
        var lights = new List<ArchiveLight>();
        Ring.Get.Execute<ArchiveLight>(lights.Add);
        return lights;
    }

    /// <summary>The strongest directional one that shines; of equal ones the first.</summary>
    public Light? GetMainLight()
    {
        Light? main = null;
        foreach (var node in GetLightIds())
            if (node.thisLight is { Kind: LightKind.Directional, Intensity: > 0 } light && light.Intensity > (main?.Intensity ?? 0)) main = light;
        return main;
    }

    /// <summary>The sky was turned: its sun goes around, and so does the light that comes from there.</summary>
    public void RotateWithSky(float degrees)
    {
        if (GetMainLight()?.Transform is { } sun) sun.TurnAround(sun.Position, Vector3.UnitY, degrees);
    }

    /// <summary>The settings of all lights, with the selected one marked.</summary>
    public List<LightNode> GetLightNodes()
    {
        var selected = Ring.Get.GetGoEntity<SelectedTarget>()?.id;
        return GetLightIds().ConvertAll(light =>
        {
            var node = light.GetLightData();
            node.Is3DFocus = light.index == selected;
            return node;
        });
    }

    /// <summary>By the index of its node.</summary>
    public LightNode? GetLightNode(int objId) => GetLightIds().FindLast(light => light.index == objId)?.GetLightData();
}
