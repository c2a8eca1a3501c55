using static Zarn.Lattice.Corner;

namespace Zarn;

public static class SphereMesh
{
    /// <summary>A sphere around the origin. Its stacks run from the +Y pole down, and its first slice points along +Z.</summary>
    public static Mesh? CreateSphere(float radius, int numSlices, int numStacks, Vector4 color)
    {
        if (radius < MeshFactory.MinSize || numSlices < 3 || numStacks < 2) return null;
        return new Lattice().Add(numStacks, numSlices, [First, NextRow, Opposite, Opposite, NextColumn, First], (stack, slice) =>
        {
            var down = MeshFactory.OnCircle(stack, 2 * numStacks);
            var around = MeshFactory.OnCircle(slice, numSlices);
            var normal = new Vector3(down.X * around.X, down.Y, down.X * around.Y);
            return (normal * radius, normal);
        }).ToMesh(color);
    }
}
