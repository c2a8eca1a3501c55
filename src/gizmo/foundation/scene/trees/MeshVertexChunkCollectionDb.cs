using System.Runtime.CompilerServices;

namespace Zarn;

/// <summary>The vertex chunks of each mesh, made on first request. An entry goes when its mesh is collected.</summary>
public sealed class MeshVertexChunkCollectionDb : Singleton<MeshVertexChunkCollectionDb>
{
    readonly ConditionalWeakTable<Mesh, MeshVertexChunkCollection> collections = [];

    /// <summary>Null for a mesh without vertices.</summary>
    public MeshVertexChunkCollection? this[Mesh? mesh] => Find(mesh) ?? (CreateMeshVertChunkCollection(mesh) ? Find(mesh) : null);

    public bool HasChunkCollectionForMesh(Mesh? mesh) => Find(mesh) != null;

    public bool CreateMeshVertChunkCollection(Mesh? mesh)
    {
        var collection = new MeshVertexChunkCollection();
        if (mesh == null || !collection.FromMesh(mesh)) return false;
        collections.AddOrUpdate(mesh, collection);
        return true;
    }

    public void SetMeshDirty(Mesh mesh) => Find(mesh)?.FromMesh(mesh);

    MeshVertexChunkCollection? Find(Mesh? mesh) => mesh != null && collections.TryGetValue(mesh, out var found) ? found : null;
}
