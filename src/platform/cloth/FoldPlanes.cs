using System.Numerics;

namespace Tovix.Platform;

/// <summary>Folded cloth consists of even planes with sharp edges between them. Takes the dents out of the planes.</summary>
sealed class FoldPlanes(Garment garment)
{
    const int NormalRounds = 3;          // With more, folds would look like tubes.
    const float EdgeChange = 0.25f;      // How far the normals on both sides of a fold's edge are apart. Those of dents are closer.
    const int FlatteningRounds = 5;
    const float Flattening = 0.5f;       // How far each round moves a particle to the planes around it. With more, edges would get beads.
    const int PitRounds = 40;            // for pits as wide as a hand, on the coarse grid; each round fills them a little further inward
    const int SmallPitRounds = 10;       // for the others, on the fine one

    /// <summary>
    /// Fills pits, which lie below their neighbours in all directions. Cloth has none unless something presses on it, but only valleys,
    /// which lie below them on two sides.
    /// </summary>
    /// <param name="freedom">How far each particle can move, from 0 to 1.</param>
    /// <param name="outward">The normal of the skin below each particle.</param>
    public void FillPits(Vector3[] settled, float[] freedom, Vector3[] outward)
    {
        var filled = settled[..garment.Coarse.Count];
        Fill(garment.Coarse, filled, PitRounds);
        for (var i = 0; i < filled.Length; i++) filled[i] -= settled[i];
        filled = garment.Fill(filled);
        for (var i = 0; i < filled.Length; i++) settled[i] += filled[i];
        Fill(garment.Fine, settled, SmallPitRounds);

        void Fill(ClothGrid grid, Vector3[] positions, int rounds)
        {
            for (var round = 0; round < rounds; round++)
                for (var i = 0; i < positions.Length; i++)
                {
                    if (grid.Crossings[i].Length == 0) continue;
                    var depth = float.PositiveInfinity;
                    foreach (var (a, b, share) in grid.Crossings[i])
                        depth = MathF.Min(depth, Vector3.Dot(Vector3.Lerp(positions[a], positions[b], share) - positions[i], outward[i]));
                    if (depth > 0) positions[i] += outward[i] * (depth * freedom[i]);
                }
        }
    }

    /// <summary>Returns the normals of settled cloth without its dents.</summary>
    public Vector3[] Normals(Vector3[] settled)
    {
        var normals = garment.NormalsAt(settled);
        var before = new Vector3[normals.Length];
        for (var round = 0; round < NormalRounds; round++)
        {
            (normals, before) = (before, normals);
            for (var i = 0; i < normals.Length; i++)
            {
                var sum = before[i];
                foreach (var neighbour in garment.Fine.NeighboursOf(i))
                {
                    var change = Vector3.DistanceSquared(before[i], before[neighbour]) / (EdgeChange * EdgeChange);
                    sum += before[neighbour] / (1 + change * change);
                }
                normals[i] = Maths.Normal(sum);
            }
        }
        garment.Blur(normals, 1);   // or the edges would be as ragged as the triangles
        return normals;
    }

    /// <summary>Moves settled cloth onto its planes.</summary>
    /// <param name="freedom">How far each particle can move, from 0 to 1.</param>
    public void Flatten(Vector3[] settled, float[] freedom)
    {
        var normals = Normals(settled);
        var before = new Vector3[settled.Length];
        for (var round = 0; round < FlatteningRounds; round++)
        {
            settled.CopyTo(before, 0);
            for (var i = 0; i < settled.Length; i++)
            {
                if (freedom[i] == 0) continue;
                var neighbours = garment.Fine.NeighboursOf(i);
                var sum = Vector3.Zero;
                foreach (var neighbour in neighbours)
                {
                    var normal = (normals[i] + normals[neighbour]) / 2;
                    sum += normal * Vector3.Dot(normal, before[neighbour] - before[i]);
                }
                settled[i] += sum * (Flattening * freedom[i] / neighbours.Length);
            }
        }
    }
}
