namespace Tovix.Platform;

/// <summary>Generates levels of detail for large meshes on a worker thread. The full mesh is drawn until they are ready.</summary>
static class LodGenerator
{
    const int MinTriangles = 1500;
    const float MaxErrorRatio = 0.05f;   // relative to the size of the mesh; without a limit a room would lose its walls
    static readonly float[] triangleRatios = [0.5f, 0.25f, 0.1f];

    /// <summary>The number of meshes still being simplified.</summary>
    public static int Pending { get; private set; }

    /// <summary>Starts the generation once per mesh; repeated calls are cheap.</summary>
    public static void Request(Mesh mesh)
    {
        // A method of its own, because a closure is allocated on entry.
        if (!mesh.LodsRequested) Start(mesh);
    }

    static void Start(Mesh mesh)
    {
        mesh.LodsRequested = true;
        var surfaces = mesh.Parts.Where(p => p.Topology == Topology.Triangles).ToArray();
        if (mesh.Triangles < MinTriangles || surfaces.Any(p => p.Lods.Length > 0)) return;
        var positions = mesh.Positions;
        var normals = mesh.Normals;
        var skin = mesh.Skin;
        var size = mesh.Bounds.Size.Length();
        Pending++;
        Task.Run(() =>
        {
            int[][][]? levels = null;
            try
            {
                var simplifier = new Simplifier(positions, skin, [.. surfaces.Select(p => p.Indices)], normals: normals)
                {
                    MaxError = size * MaxErrorRatio,
                };
                levels = simplifier.Run(triangleRatios);
            }
            catch (Exception e) { Log.Error($"Generating LODs for the mesh \"{mesh.Name}\" failed", e); }
            Loop.Post(() =>
            {
                Pending--;
                for (var i = 0; levels != null && i < surfaces.Length; i++) surfaces[i].Lods = levels[i];
            });
        });
    }
}
