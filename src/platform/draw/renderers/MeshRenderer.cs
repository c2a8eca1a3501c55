namespace Tovix.Platform;

/// <summary>Shows a mesh where its object stands.</summary>
public sealed class MeshRenderer : Renderer
{
    Mesh? mesh;

    [Template]
    public Mesh? Mesh
    {
        get => mesh;
        set { if (mesh != value) { mesh = value; Touch(); } }
    }

    public override Bounds WorldBounds => mesh == null ? Bounds.Empty : mesh.Bounds.Transformed(Transform.LocalToWorld);

    internal override long Version => Math.Max(base.Version, mesh?.Version ?? 0);
    internal override long PlaceVersion => Math.Max(base.PlaceVersion, mesh?.Version ?? 0);

    internal override void Collect(in ViewPoint from, List<DrawItem> to)
    {
        if (mesh == null) return;
        LevelMaker.Order(mesh);
        Collect(mesh, Transform.LocalToWorld, from.Level(WorldBounds, mesh.Triangles), mirrored: false, to);
    }
}
