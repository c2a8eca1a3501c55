using System.Runtime.CompilerServices;

namespace Zarn;

/// <summary>One searchable copy for each mesh, shared by all objects that use it. An entry goes when its mesh is collected.</summary>
public sealed class ZarnMeshDb : Singleton<ZarnMeshDb>
{
    readonly ConditionalWeakTable<Mesh, ZarnMesh> meshes = [];

    public ZarnMesh? GetRTMesh(Mesh? mesh) => Find(mesh) ?? CreateRTMesh(mesh);

    public ZarnMesh? CreateRTMesh(Mesh? mesh)
    {
        var created = ZarnMesh.Create(mesh);
        if (created != null) meshes.AddOrUpdate(created.StageMesh, created);
        return created;
    }

    public bool Contains(ZarnMesh? mesh) => Contains(mesh?.StageMesh);
    public bool Contains(Mesh? mesh) => Find(mesh) != null;
    public void SetMeshDirty(Mesh mesh) => Find(mesh)?.SetDirty();
    public void OnMeshWillBeDestroyed(Mesh mesh) => meshes.Remove(mesh);

    ZarnMesh? Find(Mesh? mesh) => mesh != null && meshes.TryGetValue(mesh, out var found) ? found : null;
}
