/*
 * Builds the side and up to two caps as separate grids in one Lattice, then turns them into a
 * single mesh. The caps share no vertices with the side, so each keeps its own normals at the rim.
 */
using static Zarn.Lattice.Corner;

namespace Zarn;

public static class CylinderMesh
{
    /// <summary>A cylinder or cone that stands on the origin. An end without cap rings stays open.</summary>
    public static Mesh CreateCylinder(float bottomRadius, float topRadius, float height, int numSlices, int numStacks,
        int numBottomCapRings, int numTopCapRings, Vector4 color)
    {
        // Sizes and counts that are too small are raised, not rejected. At least one stack also
        // keeps the fraction below from dividing by zero.
        bottomRadius = Math.Max(bottomRadius, MeshFactory.MinSize);
        topRadius = Math.Max(topRadius, MeshFactory.MinSize);
        height = Math.Max(height, MeshFactory.MinSize);
        numSlices = Math.Max(numSlices, 3);
        numStacks = Math.Max(numStacks, 1);

        // Rows climb on the side and run inward on a cap, so one order faces outward on both the
        // side and the top. The bottom needs the reverse.
        ReadOnlySpan<Lattice.Corner> sideAndTop = [First, NextRow, NextColumn, NextRow, Opposite, NextColumn];
        var lattice = new Lattice().Add(numStacks, numSlices, sideAndTop, (stack, slice) =>
        {
            var fraction = (float)stack / numStacks;
            return (Outward(slice) * float.Lerp(bottomRadius, topRadius, fraction) + Vector3.UnitY * height * fraction, Outward(slice));
        });
        AddCap(numBottomCapRings, bottomRadius, 0, -Vector3.UnitY, [First, NextColumn, NextRow, NextRow, NextColumn, Opposite]);
        AddCap(numTopCapRings, topRadius, height, Vector3.UnitY, sideAndTop);
        return lattice.ToMesh(color);

        Vector3 Outward(int slice)
        {
            var onCircle = MeshFactory.OnCircle(slice, numSlices);
            return new(onCircle.Y, 0, onCircle.X);
        }

        // Ring 0 lies on the rim and the last ring collapses into the centre: with two rings, the
        // radii are 1, 0.5 and 0 times the full one.
        void AddCap(int rings, float radius, float y, Vector3 normal, ReadOnlySpan<Lattice.Corner> triangles)
        {
            if (rings <= 0) return;
            lattice.Add(rings, numSlices, triangles,
                (ring, slice) => (Outward(slice) * radius * (1 - (float)ring / rings) + Vector3.UnitY * y, normal));
        }
    }
}
