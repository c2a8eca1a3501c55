using System.Numerics;

namespace Tovix.Platform;

/// <summary>Keeps the occlusion of the ambient light up to date: per vertex on figures, and in the contact map on the ground.</summary>
sealed class AmbientOcclusion
{
    // The work of one moving frame. Further meshes wait for their turn.
    const int QuickVertices = 4000;
    const int QuickFootprints = 8;
    // The first use compiles code and analyses meshes, which must not delay the program's first pictures.
    const int StartupFrames = 5;

    readonly List<Renderer> neighbours = [];
    readonly List<Patch> patches = [];
    (int Identity, long Version, int Levels) finishedCasters;
    int nextUpdate;
    int framesToWait = StartupFrames;

    public ContactMap Contact { get; } = new();

    /// <param name="quick">Limits the work for a moving frame. What is left over keeps its previous shading.</param>
    public void Update(Casters casters, bool quick)
    {
        framesToWait = quick ? Math.Max(framesToWait - 1, 0) : 0;
        var state = (casters.Identity, casters.Version, LevelsOf(casters, quick));
        if (framesToWait > 0 || finishedCasters == state) return;
        // Rounding depends on the order, which changes when a capture hides objects for a moment.
        casters.Items.Sort(static (a, b) => a.Id.CompareTo(b.Id));
        var isFinished = Contact.Update(casters.Items, quick ? QuickFootprints : int.MaxValue);
        isFinished &= UpdateFigures(casters.Items, quick);
        finishedCasters = isFinished ? state : default;
    }

    // A moving picture needs only the vertices of the levels of detail that it shows.
    static int LevelOf(SkinnedRenderer figure, bool quick) => quick ? figure.ShownLevel : 0;

    // A sum, because the order of the casters can change.
    static int LevelsOf(Casters casters, bool quick)
    {
        var sum = 0;
        foreach (var caster in casters.Items)
            if (caster is SkinnedRenderer figure) sum += HashCode.Combine(figure.Id, LevelOf(figure, quick));
        return sum;
    }

    bool UpdateFigures(List<Renderer> casters, bool quick)
    {
        var vertices = quick ? QuickVertices : int.MaxValue;
        for (var i = 0; i < casters.Count; i++)
        {
            if (vertices <= 0) return false;
            nextUpdate = (nextUpdate + 1) % casters.Count;
            if (casters[nextUpdate] is not SkinnedRenderer { Occlusion: { } occlusion } figure) continue;
            var range = Bounds.Around(figure.WorldBounds.Center, figure.WorldBounds.Size + new Vector3(2 * VertexOcclusion.Reach));
            var source = FindNeighbours(casters, range);
            var level = LevelOf(figure, quick);
            if (occlusion.IsValid(source, level)) continue;
            vertices -= occlusion.Compute(source, level, PatchesIn(range));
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
