/*
 * Checks generated meshes by measurement instead of by vertex lists. Solids are looked up by name
 * in a shared table and must have the right signed volume, which also proves their winding. Wire
 * meshes must have the right total edge length and use only vertices of their solid, and
 * degenerate sizes must give either null or a minimal mesh.
 */
using System.Numerics;
using Tovix.Platform;
using Xunit;

namespace Zarn.Tests;

public sealed class UnitMeshTests
{
    static readonly Vector4 White = Vector4.One;

    // A torus's last ring of cells lies on its first, and likewise round its tube.
    static readonly Dictionary<string, (Func<Mesh?> Create, double Volume)> Solids = new()
    {
        ["box"] = (() => BoxMesh.CreateBox(1, 2, 3, White), 6),
        ["pyramid"] = (() => PyramidMesh.CreatePyramid(Vector3.One, 1, -2, 3, White), 2),
        ["prism"] = (() => PrismMesh.CreateTriangularPrism(Vector3.One, 1, 2, 1, 2, 3, White), 3),
        ["cylinder"] = (() => MeshPool.Get.UnitCylinder, Math.PI),
        ["cone"] = (() => MeshPool.Get.UnitCone, Math.PI / 3),
        ["sphere"] = (() => MeshPool.Get.UnitSphere, Math.PI * 4 / 3),
        ["torus"] = (() => TorusMesh.CreateTorus(Vector3.Zero, 2, 0.5f, 400, 400, White), Math.PI * Math.PI),
        ["washer"] = (() => TorusMesh.CreateCylindricalTorus(Vector3.One, 2, 0.5f, 0.25f, 80, White), 2 * Math.PI),
    };

    /// <summary>
    /// The theory receives names and looks up the factory itself. The table covers negative sizes
    /// too: the pyramid with -2 must still have the positive volume 1 * 2 * 3 / 3 = 2.
    /// </summary>
    public static TheoryData<string> SolidNames => [.. Solids.Keys];

    [Theory]
    [MemberData(nameof(SolidNames))]
    public void A_solid_has_its_volume_with_faces_and_normals_pointing_outward(string name)
    {
        var mesh = Solids[name].Create()!;
        var volume = 0.0;
        foreach (var triangle in mesh.Parts.Single().Indices.Chunk(3))
        {
            var corners = Array.ConvertAll(triangle, index => mesh.Positions[index]);
            var areaNormal = Vector3.Cross(corners[1] - corners[0], corners[2] - corners[0]);
            // Each triangle forms a tetrahedron with the origin, and its signed volume is added.
            // For a closed surface the sum does not depend on where the solid lies, and a face
            // wound inward would subtract its share.
            volume += Vector3.Dot(corners[0], areaNormal) / 6;
            // Slivers are left out because their direction is unreliable. A dot product of 0.7
            // allows about 45 degrees, enough for smooth shading, but a cap that shared the
            // normals of a cylinder's side would fail.
            if (name != "torus" && areaNormal.Length() > 1e-5f)
                Assert.All(triangle, index => Assert.True(Vector3.Dot(mesh.Normals[index], Vector3.Normalize(areaNormal)) > 0.7f));
        }
        // Flat faces only approximate round solids, so a deviation of 1.5 percent is allowed.
        Assert.InRange(volume / Solids[name].Volume, 0.985, 1.015);
    }

    [Fact]
    public void Wire_forms_trace_the_edges_of_their_solids()
    {
        // The lengths follow from unit sizes. A pyramid has four base edges and four slanted ones
        // of sqrt(1 + 0.5), and a prism has two bases and three long edges, which make 5, plus
        // four sides of sqrt(1.25).
        var pool = MeshPool.Get;
        (Mesh Wire, Mesh Solid, float Length)[] cases =
        [
            (pool.UnitWireBox, pool.UnitBox, 24),
            (pool.UnitWirePyramid, pool.UnitPyramid, 4 + 4 * MathF.Sqrt(1.5f)),
            (pool.UnitWireTriangularPrism, pool.UnitTriangularPrism, 5 + 4 * MathF.Sqrt(1.25f)),
            (pool.UnitWireQuadXY, pool.UnitQuadXY, 4),
            (pool.UnitWireCircleXY, pool.UnitCircleXY, MathF.Tau),
            (pool.UnitWireEqTriangleXY, pool.UnitEqTriangleXY, 3),
            (pool.UnitWireRightAngledTriangleXY, pool.UnitRightAngledTriangleXY, 2 + MathF.Sqrt(2)),
        ];
        foreach (var (wire, solid, length) in cases)
        {
            var points = Array.ConvertAll(wire.Parts[0].Indices, index => wire.Positions[index]);
            var isStrip = wire.Parts[0].Topology == Topology.LineStrip;
            // In a strip each neighbouring pair of points is a segment. In a line list only the
            // even pairs are, as the odd ones join the end of one line to the start of the next.
            Assert.Equal(length, points.Zip(points.Skip(1), Vector3.Distance).Where((_, i) => isStrip || i % 2 == 0).Sum(), 1e-3f);
            // The sets compare exact floats, so both meshes must compute their corners
            // identically.
            Assert.Subset(solid.Positions.ToHashSet(), wire.Positions.ToHashSet());
        }
    }

    [Fact]
    public void Too_small_sizes_give_no_mesh_or_the_smallest_one()
    {
        Assert.Null(BoxMesh.CreateBox(1, 0, 1, White));
        Assert.Null(CircleMesh.CreateCircleXY(1, 3, White));
        Assert.Null(SphereMesh.CreateSphere(1, 3, 1, White));
        Assert.Null(TorusMesh.CreateTorus(default, 1, 0, 8, 8, White));
        Assert.Null(QuadMesh.CreateQuadXZ(1, -1, White));
        // Unlike the factories above, this one raises zero sizes and counts to its minimum instead
        // of returning null.
        Assert.Equal(8, CylinderMesh.CreateCylinder(0, 0, 0, 2, 0, 0, 0, White).Positions.Length);
        // With no extent the face normals cannot come from normalizing a cross product, since a
        // zero vector would give NaN.
        Assert.All(PyramidMesh.CreatePyramid(default, 0, 0, 0, White).Normals, normal => Assert.Equal(1, normal.Length(), 3));
    }
}
