using Tovix.Platform;

namespace Tovix3;

/// <summary>The root of an object from a package, which can be picked by its meshes.</summary>
public sealed class TovixObject : Component
{
    public TovixAsset? asset { get; private set; }

    public void InitData(TovixAsset package)
    {
        asset = package;
        AddColliders(Object);
    }

    internal static void AddColliders(SceneObject root)
    {
        foreach (var renderer in root.AllBelow<MeshRenderer>())
            (renderer.Get<MeshCollider>() ?? renderer.Add<MeshCollider>()).Mesh = renderer.Mesh;
    }
}
