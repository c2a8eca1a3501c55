namespace Tovix.Platform;

/// <summary>Draws a mesh with its object's transform.</summary>
public sealed class MeshRenderer : Renderer
{
    Mesh? mesh;

    [Template]
    public Mesh? Mesh { get => mesh; set => SetField(ref mesh, value); }

    public override Bounds WorldBounds => mesh == null ? Bounds.Empty : mesh.Bounds.Transformed(Transform.LocalToWorld);

    internal override long Version => Math.Max(base.Version, mesh?.Version ?? 0);
    internal override long GeometryVersion => Math.Max(base.GeometryVersion, mesh?.Version ?? 0);
    internal override Mesh? OccludingMesh => mesh;

    internal override void Collect(in ViewPoint from, List<DrawItem> to)
    {
        if (mesh == null) return;
        LodGenerator.Request(mesh);
        var bounds = WorldBounds;
        // The boards of a floor and the writing on a blackboard are as flat as what lies below, so lower levels would lose them.
        var level = from.IsFilledBy(bounds) ? 0 : from.Level(bounds, mesh.Triangles);
        Collect(mesh, Transform.LocalToWorld, level, mirrored: false, to);
    }
}
