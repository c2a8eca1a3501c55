using System.Numerics;

namespace Tovix.Platform;

/// <summary>The patches of one renderer in world space. They are computed when first read after the renderer has moved.</summary>
sealed class Occluder(Renderer renderer)
{
    MeshPatches? source;
    Patch[] patches = [];
    long version;

    public Footprint Footprint { get; } = new(renderer);

    public ReadOnlySpan<Patch> Patches
    {
        get
        {
            if (renderer.OccludingMesh is not { Positions.Length: > 0 } mesh) return [];
            if (version != renderer.GeometryVersion) Place(mesh);
            return patches;
        }
    }

    void Place(Mesh mesh)
    {
        version = renderer.GeometryVersion;
        source = MeshPatches.Of(mesh, MathF.Cbrt(Math.Abs(renderer.VertexToWorld(0).GetDeterminant())), source);
        if (patches.Length != source.Patches.Length) patches = new Patch[source.Patches.Length];
        for (var i = 0; i < patches.Length; i++) patches[i] = Transform(source.Patches[i], renderer.VertexToWorld(source.Vertices[i]));
    }

    // Areas transform by the cofactor matrix, which also turns them inside out if the matrix mirrors.
    static Patch Transform(in Patch patch, in Matrix4x4 toWorld)
    {
        var x = toWorld.X.AsVector3();
        var y = toWorld.Y.AsVector3();
        var z = toWorld.Z.AsVector3();
        var area = Vector3.Cross(y, z) * patch.Area.X + Vector3.Cross(z, x) * patch.Area.Y + Vector3.Cross(x, y) * patch.Area.Z;
        return new(Vector3.Transform(patch.Position, toWorld), Vector3.Dot(x, Vector3.Cross(y, z)) < 0 ? -area : area);
    }
}
