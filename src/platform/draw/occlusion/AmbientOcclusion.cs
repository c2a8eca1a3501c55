using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Keeps the occlusion of the ambient light up to date: per vertex on figures, and in the contact map on the ground. Other threads compute
/// it between <see cref="Begin"/> and <see cref="End"/>.
/// </summary>
sealed class AmbientOcclusion
{
    // The work of one moving frame. Further meshes wait for their turn.
    const int QuickVertices = 4000;
    const int QuickFootprints = 8;
    // The first use compiles code and analyses meshes, which must not delay the program's first pictures.
    const int StartupFrames = 5;

    readonly List<Renderer> neighbours = [];
    readonly List<Footprint> footprints = [];
    readonly List<(VertexOcclusion Figure, int Block)> blocks = [];
    readonly BackgroundLoop loop;
    (int Identity, long Version, int Levels)? finishedCasters;   // null if work is left over; an empty scene has zeros
    int nextFigure;
    int nextFootprint;
    int framesToWait = StartupFrames;
    bool hasBegun;

    public AmbientOcclusion() => loop = new(Compute);

    public ContactMap Contact { get; } = new();

    /// <param name="quick">Limits the work for a moving frame. What is left over keeps its previous shading.</param>
    public void Begin(Casters casters, bool quick)
    {
        if (hasBegun) loop.Join();
        framesToWait = quick ? Math.Max(framesToWait - 1, 0) : 0;
        var state = (casters.Identity, casters.Version, LevelsOf(casters, quick));
        hasBegun = framesToWait == 0 && finishedCasters != state;
        if (!hasBegun) return;
        // Rounding depends on the order, which changes when a capture hides objects for a moment.
        casters.Items.Sort(static (a, b) => a.Id.CompareTo(b.Id));
        var isComplete = FindFootprints(casters.Items, quick ? QuickFootprints : int.MaxValue);
        isComplete &= FindFigures(casters.Items, quick);
        // Two views can show a figure in different levels of detail. Once it is ready for both, there is nothing to do.
        var onlyLevelsDiffer = finishedCasters is { } last && (last.Identity, last.Version) == (casters.Identity, casters.Version);
        finishedCasters = isComplete ? state : null;
        hasBegun = !onlyLevelsDiffer || footprints.Count + blocks.Count > 0;
        if (hasBegun) loop.Start(footprints.Count + blocks.Count);
    }

    public void End(Casters casters)
    {
        if (!hasBegun) return;
        hasBegun = false;
        loop.Join();
        foreach (var (figure, block) in blocks)
            if (block == 0) Drawing.SceneChanges.Add(ChangeKind.AmbientLight, figure.End());
        Drawing.SceneChanges.Add(ChangeKind.Ground, Contact.Update(casters.Items));
    }

    // The footprints come first because they take longer.
    void Compute(int index)
    {
        if (index < footprints.Count) footprints[index].Compute();
        else
        {
            var (figure, block) = blocks[index - footprints.Count];
            figure.ComputeBlock(block);
        }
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

    // Takes turns, so that objects which move all the time do not starve the others. Those have to wait, but follow their objects.
    bool FindFootprints(List<Renderer> casters, int limit)
    {
        footprints.Clear();
        for (var i = 0; i < casters.Count; i++)
        {
            if (footprints.Count == limit) return false;
            nextFootprint = (nextFootprint + 1) % casters.Count;
            var footprint = casters[nextFootprint].Occluder.Footprint;
            if (!footprint.IsStale) continue;
            footprint.Begin();
            footprints.Add(footprint);
        }
        return true;
    }

    bool FindFigures(List<Renderer> casters, bool quick)
    {
        blocks.Clear();
        var vertices = quick ? QuickVertices : int.MaxValue;
        for (var i = 0; i < casters.Count; i++)
        {
            if (vertices <= 0) return false;
            nextFigure = (nextFigure + 1) % casters.Count;
            if (casters[nextFigure] is not SkinnedRenderer { Occlusion: { } occlusion } figure) continue;
            var range = Bounds.Around(figure.WorldBounds.Center, figure.WorldBounds.Size + new Vector3(2 * VertexOcclusion.Reach));
            var source = FindNeighbours(casters, range);
            var level = LevelOf(figure, quick);
            if (occlusion.IsValid(source, level)) continue;
            occlusion.Begin(source, level, figure.ShownLevels);
            vertices -= occlusion.Vertices;
            occlusion.Patches.Clear();
            foreach (var neighbour in neighbours) neighbour.Occluder.Collect(range, occlusion.Patches);
            for (var block = 0; block < occlusion.Blocks; block++) blocks.Add((occlusion, block));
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
}
