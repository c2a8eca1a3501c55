namespace Zarn;

/// <summary>Makes its object a height field. Rays hit it through a <see cref="MeshCollider"/> on the same object.</summary>
public sealed class Terrain : Component
{
    [Template] public TerrainData? Data { get; set; }

    /// <summary>Creates a terrain that rays hit from both sides. To see it, draw <see cref="TerrainData.Mesh"/> on a child.</summary>
    public static Terrain Create(string name, TerrainData data)
    {
        var item = new SceneObject(name);
        var collider = item.Add<MeshCollider>();
        collider.Mesh = data.Mesh;
        collider.TwoSided = true;
        return item.Add<Terrain>(terrain => terrain.Data = data);
    }
}
