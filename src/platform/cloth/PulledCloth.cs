using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Finds where a pose pushes cloth together or pulls at it, as from the crotch to the hip or from an armpit to the shoulder. The simulation
/// only has folds that are wider than its triangles. In tight cloth, narrower ones form along the pull.
/// </summary>
static class PulledCloth
{
    const int BlurRounds = 5;       // Folds flow evenly over the joints.
    const float PullShare = 0.5f;   // Cloth that is pulled gets narrower by that part.
    const float Tight = 0.02f;      // how far the simulation moves cloth that keeps these folds, in metres
    const float Loose = 0.08f;      // and such that has only its own

    /// <summary>Returns the direction of folds at coarse particles, as long as the share by which the cloth has to get narrower.</summary>
    /// <param name="skinned">Where the bones put the cloth, which does not resist them.</param>
    /// <param name="settled">Where the simulation put it.</param>
    /// <param name="normals">The means of the normals around each particle.</param>
    public static Vector3[] FoldsAt(Garment garment, ContactPoint[] skinned, Vector3[] settled, Vector3[] normals)
    {
        // The sums of all neighbours are symmetrical matrices: their diagonals, and the other numbers.
        var diagonals = new Vector3[skinned.Length];
        var others = new Vector3[skinned.Length];
        for (var i = 0; i < garment.Coarse.Count; i++)
        {
            var neighbours = garment.Coarse.NeighboursOf(i);
            foreach (var neighbour in neighbours)
            {
                var way = skinned[neighbour].Position - skinned[i].Position;
                var atRest = Vector3.Distance(RestOf(i), RestOf(neighbour));
                if (way == default || atRest == 0) continue;
                var shortening = (1 - way.Length() / atRest) / neighbours.Length;
                way = Maths.Normal(way);
                diagonals[i] += way * way * shortening;
                others[i] += new Vector3(way.Y * way.Z, way.Z * way.X, way.X * way.Y) * shortening;
            }
        }
        garment.BlurWidely(diagonals, BlurRounds);
        garment.BlurWidely(others, BlurRounds);
        return [.. Enumerable.Range(0, garment.Coarse.Count)
            .Select(i => FoldAt(diagonals[i], others[i], Maths.Normal(normals[i])) * TightnessOf(i))];

        float TightnessOf(int particle) =>
            1 - Maths.SmoothStep(Tight, Loose, Vector3.Distance(skinned[particle].Position, settled[particle]));

        Vector3 RestOf(int particle) => garment.Mesh.Positions[garment.Vertices[particle]];
    }

    static Vector3 FoldAt(Vector3 diagonal, Vector3 other, Vector3 normal)
    {
        var u = Maths.Normal(Vector3.Cross(normal, MathF.Abs(normal.Y) < 0.8f ? Vector3.UnitY : Vector3.UnitZ));
        var v = Vector3.Cross(normal, u);
        var (uu, vv, uv) = (Product(u, u), Product(v, v), Product(u, v));
        // Neighbours lie in all directions, so each also counts for the others.
        (uu, vv, uv) = (3 * uu - vv, 3 * vv - uu, 4 * uv);
        var middle = (uu + vv) / 2;
        var range = MathF.Sqrt((uu - vv) * (uu - vv) / 4 + uv * uv);
        var pull = range - middle;
        var direction = uu > vv ? u * -uv + v * (pull + uu) : u * (pull + vv) + v * -uv;
        return Maths.Normal(direction) * MathF.Max(middle + range + PullShare * MathF.Max(pull, 0), 0);

        float Product(Vector3 a, Vector3 b) => Vector3.Dot(a * b, diagonal)
            + other.X * (a.Y * b.Z + a.Z * b.Y) + other.Y * (a.Z * b.X + a.X * b.Z) + other.Z * (a.X * b.Y + a.Y * b.X);
    }
}
