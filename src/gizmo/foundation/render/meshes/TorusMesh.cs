using static Zarn.Lattice.Corner;

namespace Zarn;

/// <summary>Tori around +Y. Their rings of vertices start at +Z and go one step past a full turn.</summary>
public static class TorusMesh
{
    /// <summary>A rectangular cross-section, two vertices for each side. X points away from the torus's axis.</summary>
    static readonly (Vector2 Corner, Vector2 Normal)[] Rectangle =
    [
        (new(-1, 1), new(0, 1)), (new(1, 1), new(0, 1)),
        (new(1, 1), new(1, 0)), (new(1, -1), new(1, 0)),
        (new(1, -1), new(0, -1)), (new(-1, -1), new(0, -1)),
        (new(-1, -1), new(-1, 0)), (new(-1, 1), new(-1, 0)),
    ];

    /// <summary>The normals point away from <paramref name="center"/>; the torus shader derives those of the tube itself.</summary>
    public static Mesh? CreateTorus(Vector3 center, float coreRadius, float tubeRadius, int numTubeSlices, int numSlices, Vector4 color)
    {
        if (Math.Min(coreRadius, tubeRadius) < MeshFactory.MinSize || numTubeSlices < 3 || numSlices < 3) return null;
        return new Lattice().Add(numTubeSlices, numSlices, [First, NextColumn, NextRow, NextColumn, Opposite, NextRow], (ring, slice) =>
        {
            var inSection = MeshFactory.OnCircle(slice, numSlices - 1) * tubeRadius + new Vector2(coreRadius, 0);
            var offset = Revolve(inSection, ring, numTubeSlices);
            return (center + offset, Maths.Normal(offset));
        }).ToMesh(color);
    }

    /// <summary>The second texture coordinates hold each vertex's direction from the axis, as (x, z).</summary>
    public static Mesh? CreateCylindricalTorus(Vector3 center, float coreRadius, float tubeHrzRadius, float tubeVertRadius,
        int numTubeSlices, Vector4 color)
    {
        if (Math.Min(coreRadius, tubeHrzRadius) < MeshFactory.MinSize || numTubeSlices < 3) return null;
        var lattice = new Lattice().Add(numTubeSlices, Rectangle.Length - 1, [First, NextColumn, Opposite, First, Opposite, NextRow],
            (ring, slot) =>
            {
                var inSection = Rectangle[slot].Corner * new Vector2(tubeHrzRadius, tubeVertRadius) + new Vector2(coreRadius, 0);
                return (center + Revolve(inSection, ring, numTubeSlices), Revolve(Rectangle[slot].Normal, ring, numTubeSlices));
            },
            isFilled: (ring, slot) => ring < numTubeSlices - 1 && slot % 2 == 0);
        var mesh = lattice.ToMesh(color);
        mesh.Uv2 = [.. mesh.Positions.Select((_, i) => MeshFactory.OnCircle(i / Rectangle.Length, numTubeSlices - 1))];
        return mesh;
    }

    static Vector3 Revolve(Vector2 inSection, int ring, int numTubeSlices)
    {
        var outward = MeshFactory.OnCircle(ring, numTubeSlices - 1);
        return new(outward.X * inSection.X, inSection.Y, outward.Y * inSection.X);
    }
}
