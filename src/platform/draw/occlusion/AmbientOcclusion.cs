using System.Numerics;

namespace Tovix.Platform;

/// <summary>Keeps the occlusion of the ambient light up to date: per vertex on figures, and in the contact map on the ground.</summary>
sealed class AmbientOcclusion
{
    // The work of one moving frame. Further meshes wait for their turn.
    const int QuickVertices = 8000;
    const int QuickFootprints = 8;
    // The first use compiles code and analyses meshes, which must not delay the program's first pictures.
    const int StartupFrames = 5;

    readonly List<Renderer> neighbours = [];
    readonly List<Patch> patches = [];
    (int Identity, long Version) finishedCasters;
    int nextUpdate;
    int framesToWait = StartupFrames;

    public ContactMap Contact { get; } = new();

    /// <param name="quick">Limits the work for a moving frame. What is left over keeps its previous shading.</param>
    public void Update(Casters casters, bool quick)
    {
        framesToWait = quick ? Math.Max(framesToWait - 1, 0) : 0;
        if (framesToWait > 0 || finishedCasters == (casters.Identity, casters.Version)) return;
        // Rounding depends on the order, which changes when a capture hides objects for a moment.
        casters.Items.Sort(static (a, b) => a.Id.CompareTo(b.Id));
        var isFinished = Contact.Update(casters.Items, quick ? QuickFootprints : int.MaxValue);
        isFinished &= UpdateFigures(casters.Items, quick ? QuickVertices : int.MaxValue);
        finishedCasters = isFinished ? (casters.Identity, casters.Version) : default;
    }

    bool UpdateFigures(List<Renderer> casters, int vertices)
    {
        for (var i = 0; i < casters.Count; i++)
        {
            if (vertices <= 0) return false;
            nextUpdate = (nextUpdate + 1) % casters.Count;
            if (casters[nextUpdate] is not SkinnedRenderer { Occlusion: { } occlusion } figure) continue;
            var range = Bounds.Around(figure.WorldBounds.Center, figure.WorldBounds.Size + new Vector3(2 * VertexOcclusion.Reach));
            var source = FindNeighbours(casters, range);
            if (occlusion.Source == source) continue;
            occlusion.Source = source;
            occlusion.Compute(PatchesIn(range));
            vertices -= figure.Mesh!.Positions.Length;
        }
        return true;
    }

    (int Identity, long Version) FindNeighbours(List<Renderer> casters, in Bounds range)
    {
        neighbours.Clear();
        var identity = 0;
        var version = 0L;
        foreach (var caster in casters)
        {
            if (!caster.WorldBounds.Intersects(range)) continue;
            neighbours.Add(caster);
            identity += HashCode.Combine(caster.Id);
            version = Math.Max(version, caster.GeometryVersion);
        }
        return (identity, version);
    }

    List<Patch> PatchesIn(in Bounds range)
    {
        patches.Clear();
        foreach (var neighbour in neighbours) neighbour.Occluder.Collect(range, patches);
        return patches;
    }
}
