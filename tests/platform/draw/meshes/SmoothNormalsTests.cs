/*
 * Roughens the normals of a sphere and checks that adding the result of SmoothNormals.ChangesOf
 * brings them back toward the round ones below the given height and leaves those above it alone.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class SmoothNormalsTests
{
    [Fact]
    public void Small_forms_vanish_below_the_head()
    {
        var ball = Shapes.Sphere(40, 20);
        var round = ball.Normals;
        // Bumps, of which both vertices of a seam have the same.
        ball.Normals = [.. round.Zip(ball.Positions, static (normal, p) =>
            Maths.Normal(normal + 0.4f * new Vector3(MathF.Sin(40 * p.Y), MathF.Sin(30 * p.X), MathF.Sin(35 * p.Z))))];
        var changes = SmoothNormals.ChangesOf(ball, height: 0);
        int[] below = [.. Enumerable.Range(0, round.Length).Where(i => ball.Positions[i].Y < -0.1f)];
        var before = below.Average(i => Vector3.Distance(ball.Normals[i], round[i]));
        // Below -0.1 the mean distance from the round normals must at least halve; vertices
        // between -0.1 and 0 are not checked.
        Assert.InRange(below.Average(i => Vector3.Distance(ball.Normals[i] + changes[i], round[i])), 0, 0.5f * before);
        Assert.All(changes.Where((_, i) => ball.Positions[i].Y >= 0), static change => Assert.Equal(default, change));
    }
}
