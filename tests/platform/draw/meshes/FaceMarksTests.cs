/*
 * Checks how FaceMarks.Of splits a mesh into faces. Strip builds small meshes from cross-sections,
 * Meshes pairs each with the expected pattern of letters, and the theory turns the marks into such
 * letters to compare them. The cube needs no pattern: there, vertices with perpendicular normals
 * must have unequal marks.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class FaceMarksTests
{
    /// <summary>A strip of rows across the z axis, each a metre wide, with a gap at steps of a millimetre.</summary>
    static Mesh Strip(params (float X, float Y, float NormalDegrees)[] rows)
    {
        var mesh = new Mesh();
        var indices = new List<int>();
        foreach (var (x, y, degrees) in rows)
        {
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(degrees));
            var first = mesh.Positions.Length;
            mesh.Positions = [.. mesh.Positions, new(x, y, 0), new(x, y, 1)];
            mesh.Normals = [.. mesh.Normals, new(sin, cos, 0), new(sin, cos, 0)];
            // Rows closer than 2 mm count as the two sides of a seam, so no quad joins them. For
            // the boards, rows 1 and 2 lie 1 mm apart, which leaves two separate quads.
            var isApart = first > 0 && Vector3.Distance(mesh.Positions[first - 2], mesh.Positions[first]) < 0.002f;
            if (first > 0 && !isApart) indices.AddRange([first - 2, first - 1, first, first, first - 1, first + 1]);
        }
        mesh.Parts = [new([.. indices])];
        return mesh;
    }

    public static readonly TheoryData<string, Mesh, string> Meshes = new()
    {
        // Each letter stands for the mark of a row.
        { "a bevel is divided in its middle",
            Strip((0, 0, 0), (1, 0, 0), (1.005f, -0.001f, 30), (1.009f, -0.005f, 60), (1.01f, -0.01f, 90), (1.01f, -1, 90)), "aaabbb" },
        { "a wide curve is no edge", Strip((0, 0, 0), (1, 0, 0), (1.07f, -0.03f, 45), (1.1f, -0.1f, 90), (1.1f, -1, 90)), "aaaaa" },
        { "boards in one plane are one face", Strip((0, 0, 0), (1, 0, 0), (1, -0.001f, 0), (2, -0.001f, 0)), "aaaa" },
        { "a shutter differs from its wall, which it covers in a picture", Strip((0, 0, 0), (1, 0, 0), (1, 0, -90), (1, 0.06f, -90),
            (1, 0.06f, 0), (1.5f, 0.06f, 0), (1.5f, 0.06f, 90), (1.5f, 0, 90), (1.5f, 0, 0), (2.5f, 0, 0)), "aabbccbbaa" },
    };

    [Theory, MemberData(nameof(Meshes))]
    public void Faces_end_at_hard_edges(string name, Mesh mesh, string expected)
    {
        var rows = FaceMarks.Of(mesh).Where((_, i) => i % 2 == 0).ToArray();
        // Letters go by first appearance, so marks 7, 7, 3 would read as aab and the test does not
        // depend on the values themselves.
        var names = rows.Select(mark => (char)('a' + rows.Distinct().ToList().IndexOf(mark)));
        Assert.True(expected == string.Concat(names), $"{name}: {string.Concat(names)}");
    }

    [Fact]
    public void All_sides_of_a_cube_differ_from_their_neighbours()
    {
        var cube = Shapes.Cube();
        var marks = FaceMarks.Of(cube);
        // Opposite sides have a dot product of -1 and are skipped, so they may share a mark.
        for (var i = 0; i < marks.Length; i++)
            for (var k = 0; k < marks.Length; k++)
                if (Vector3.Dot(cube.Normals[i], cube.Normals[k]) == 0) Assert.NotEqual(marks[i], marks[k]);
    }
}
