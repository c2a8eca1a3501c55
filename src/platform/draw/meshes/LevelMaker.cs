namespace Tovix.Platform;

/// <summary>Makes the lighter levels of large meshes on another thread. Until they are there, all triangles are drawn.</summary>
static class LevelMaker
{
    const int WorthIt = 1500;   // triangles
    static readonly float[] shares = [0.5f, 0.25f, 0.1f];

    /// <summary>Orders that are still being worked on.</summary>
    public static int Waiting { get; private set; }

    /// <summary>Once for each mesh; cheap to ask again.</summary>
    public static void Order(Mesh mesh)
    {
        if (mesh.LevelsAsked) return;
        mesh.LevelsAsked = true;
        var surfaces = mesh.Parts.Where(p => p.Topology == Topology.Triangles).ToArray();
        if (mesh.Triangles < WorthIt || surfaces.Any(p => p.Lods.Length > 0)) return;
        var (positions, skin) = (mesh.Positions, mesh.Skin);
        Waiting++;
        Task.Run(() =>
        {
            int[][][]? levels = null;
            try { levels = new Simplifier(positions, skin, [.. surfaces.Select(p => p.Indices)]).Run(shares); }
            catch (Exception e) { Log.Error($"Making lighter levels of the mesh \"{mesh.Name}\" failed", e); }
            Loop.Post(() =>
            {
                Waiting--;
                for (var i = 0; levels != null && i < surfaces.Length; i++) surfaces[i].Lods = levels[i];
            });
        });
    }
}
