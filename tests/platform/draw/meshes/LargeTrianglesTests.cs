/*
 * Checks that LargeTriangles.Select keeps the two wall triangles, 4.5 in area each, and drops the
 * ornament of 0.02, even where the ornament is the only triangle of its part.
 */
using Xunit;

namespace Tovix.Platform.Tests;

public class LargeTrianglesTests
{
    [Fact]
    public void Only_the_triangles_that_make_up_most_of_the_surface_count()
    {
        int[] wall = [0, 1, 2, 2, 1, 3];
        int[] ornament = [4, 5, 6];
        var mesh = new Mesh
        {
            Positions = [new(0, 0, 0), new(0, 3, 0), new(3, 0, 0), new(3, 3, 0), new(1, 1, 0), new(1, 1.2f, 0), new(1.2f, 1, 0)],
            Parts = [new([.. ornament, .. wall]), new(ornament)],
        };
        Assert.Equal(wall, LargeTriangles.Select(mesh.Parts[0].Indices, mesh));
        Assert.Empty(LargeTriangles.Select(mesh.Parts[1].Indices, mesh));
    }
}
