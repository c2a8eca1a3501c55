using System.Numerics;

namespace Tovix.Platform;

/// <summary>Generates levels of detail for large meshes on a worker thread. The full mesh is drawn until they are ready.</summary>
static class LodGenerator
{
    const int MinTriangles = 1500;
    const float MaxErrorRatio = 0.05f;   // relative to the size of the mesh; without a limit a room would lose its walls
    const float MaxThinning = 0.5f;      // relative to the thickness of each piece, or a spear would lose its shaft
    const float SmallError = 0.005f;     // metres; always allowed, because flat pieces have no thickness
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
        var maxError = mesh.Bounds.Size.Length() * MaxErrorRatio;
        Pending++;
        Task.Run(() =>
        {
            int[][][]? levels = null;
            try
            {
                int[][] indices = [.. surfaces.Select(p => p.Indices)];
                var importance = Thickness(positions, indices).Select(thickness =>
                    MathF.Pow(maxError / Math.Min(maxError, Math.Max(SmallError, thickness * MaxThinning)), 2));
                var simplifier = new Simplifier(positions, skin, indices, [.. importance], normals)
                {
                    MaxError = maxError,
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

    /// <summary>Returns the smallest extent of the connected piece to which each vertex belongs.</summary>
    static IEnumerable<float> Thickness(Vector3[] positions, int[][] surfaces)
    {
        // Each vertex points to another one of its piece, and the last of them to itself.
        var next = new int[positions.Length];
        var vertexAt = new Dictionary<Vector3, int>();
        for (var i = 0; i < next.Length; i++) next[i] = vertexAt.TryAdd(positions[i], i) ? i : vertexAt[positions[i]];
        foreach (var corners in surfaces.SelectMany(static indices => indices.Chunk(3)))
            foreach (var corner in corners) next[Last(corner)] = Last(corners[0]);
        var pieces = new Bounds[positions.Length];
        Array.Fill(pieces, Bounds.Empty);
        for (var i = 0; i < next.Length; i++) pieces[Last(i)] = pieces[Last(i)].With(positions[i]);
        return next.Select((_, i) => pieces[Last(i)].Size).Select(static size => Math.Min(size.X, Math.Min(size.Y, size.Z)));

        int Last(int vertex)
        {
            while (next[vertex] != vertex) vertex = next[vertex] = next[next[vertex]];
            return vertex;
        }
    }
}
