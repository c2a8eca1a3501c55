using System.Numerics;

namespace Tovix.Platform;

/// <summary>The patches of one renderer in world space. They are computed when first read after the renderer has moved.</summary>
sealed class Occluder(Renderer renderer)
{
    const float FloorHeight = 0.015f;   // metres
    const int RunLength = 64;

    MeshPatches? source;
    Patch[] patches = [];
    Bounds[] runs = [];   // around consecutive patches, which mostly lie close together
    long version;

    public Footprint Footprint { get; } = new(renderer);

    public Patch[] Patches
    {
        get
        {
            if (renderer.OccludingMesh is not { Positions.Length: > 0 } mesh) return [];
            if (version != renderer.GeometryVersion) Place(mesh);
            return patches;
        }
    }

    /// <summary>Adds the patches within a box, except for those of the floor.</summary>
    public void Collect(in Bounds range, List<Patch> to)
    {
        ReadOnlySpan<Patch> all = Patches;
        for (var first = 0; first < all.Length; first += RunLength)
        {
            if (!runs[first / RunLength].Intersects(range)) continue;
            foreach (ref readonly var patch in all.Slice(first, Math.Min(RunLength, all.Length - first)))
                if (range.Contains(patch.Position) && !IsFloor(patch)) to.Add(patch);
        }
    }

    /// <summary>Whether a patch belongs to floorboards, paving or a rug, as opposed to what stands on them.</summary>
    public bool IsFloor(in Patch patch) => Math.Abs(patch.Position.Y) < FloorHeight && renderer is not SkinnedRenderer;

    void Place(Mesh mesh)
    {
        version = renderer.GeometryVersion;
        source = MeshPatches.Of(mesh, MathF.Cbrt(Math.Abs(renderer.VertexToWorld(0).GetDeterminant())), source);
        if (patches.Length != source.Patches.Length)
        {
            patches = new Patch[source.Patches.Length];
            runs = new Bounds[patches.Length / RunLength + 1];
        }
        Array.Fill(runs, Bounds.Empty);
        for (var i = 0; i < patches.Length; i++)
        {
            patches[i] = Transform(source.Patches[i], renderer.VertexToWorld(source.Vertices[i]));
            runs[i / RunLength] = runs[i / RunLength].With(patches[i].Position);
        }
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
