using Tovix.Platform;
using Tovix3;
using VuVOD;

namespace RuruzAdi;

/// <summary>The root of a downloaded scene. It makes the scene, or its movable children, nodes that can be selected.</summary>
public sealed class TovixFullScene : Component
{
    readonly List<ArchiveScene> nodes = [];
    TovixAsset? asset;

    /// <summary>JSON such as <c>{"config": {"movable": {"val": "door,lamp"}}}</c>. Without it the scene is one node.</summary>
    [Template] public string? configs { get; set; }

    public void InitData(TovixAsset package)
    {
        asset = package;
        var movable = configs == null ? null : JsonTools.JsonToClass(configs)?["config"]?["movable"]?["val"]?.ToString();
        if (movable == null) AddToECS(Object);
        foreach (var name in movable?.Split(',') ?? [])
            if (Transform.Child(name) is { } child) AddToECS(child.Object);
        TovixObject.AddColliders(Object);
    }

    void AddToECS(SceneObject item)
    {
        if (item.Get<ArchiveScene>() != null) return;
        var node = item.Add<ArchiveScene>();
        nodes.Add(node);
        AssetsCom.Get.CreateEntity(item, node, item.Name, index: -1);
    }

    /// <summary>Removes the scene with its nodes, and unloads its package.</summary>
    public void DeleteScene()
    {
        foreach (var node in nodes)
            if (node.Alive()) Ring.Get.RemoveGoEntity(node.index, destroy: true);
        asset?.bundle.Close(withObjects: true);
        Object.Destroy();
    }
}
