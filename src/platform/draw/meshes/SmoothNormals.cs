using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// The normals of a body as if it had no muscles, veins and kneecaps. With two tones, these would make islands of light and shade.
/// </summary>
static class SmoothNormals
{
    const int Rounds = 40;            // of a blur over neighbours, which are about 1 cm apart
    const float FadeMetres = 0.04f;   // from the normals of the head to smooth ones

    /// <summary>Returns what has to be added to each normal.</summary>
    /// <param name="height">Above it, the normals remain as they are.</param>
    public static Vector3[] ChangesOf(Mesh mesh, float height)
    {
        var welded = Weld(mesh.Positions);
        int[] corners = [.. mesh.Parts.Where(static part => part.Topology == Topology.Triangles).SelectMany(static part => part.Indices)];
        for (var i = 0; i < corners.Length; i++) corners[i] = welded[corners[i]];
        Vector3[] smooth = [.. mesh.Normals];
        var sums = new Vector3[smooth.Length];
        for (var round = 0; round < Rounds; round++)
        {
            Array.Clear(sums);
            for (var i = 0; i + 2 < corners.Length; i += 3)
            {
                var sum = smooth[corners[i]] + smooth[corners[i + 1]] + smooth[corners[i + 2]];
                for (var k = i; k < i + 3; k++) sums[corners[k]] += sum;
            }
            for (var i = 0; i < sums.Length; i++)
                if (sums[i] != default) smooth[i] = Vector3.Normalize(sums[i]);
        }
        return [.. mesh.Normals.Select((normal, i) =>
            (smooth[welded[i]] - normal) * Math.Clamp((height - mesh.Positions[i].Y) / FadeMetres, 0, 1))];
    }

    // One number for all vertices at the same place.
    static int[] Weld(Vector3[] positions)
    {
        var first = new Dictionary<Vector3, int>(positions.Length);
        var result = new int[positions.Length];
        for (var i = 0; i < result.Length; i++) result[i] = first.TryAdd(positions[i], i) ? i : first[positions[i]];
        return result;
    }
}
