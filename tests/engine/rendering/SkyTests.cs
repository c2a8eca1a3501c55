using System.Numerics;
using System.Runtime.InteropServices;
using Tovix.Platform;
using Tovix3.Skies;
using Xunit;

namespace Tovix.Tests;

public sealed class SkyTests
{
    static SkyDesign Sky(string name) => PaintedSkies.All.Single(s => s.Name == name);

    static Pixels Paint(SkyDesign sky, int width = 256) => new(width, width / 2, SkyPainter.Paint(sky, width, width / 2));

    /// <summary>Nobody would see a missing or old file, only wait longer for the first picture, or get another sky than the list tells.</summary>
    [Fact]
    public void The_first_sky_comes_painted_as_it_would_be_painted()
    {
        var file = MemoryMarshal.Cast<byte, Half>(File.ReadAllBytes(Path.Combine(Paths.Shipped, PaintedSkies.DefaultFile)));
        var painted = PaintedSkies.PaintDefault().Halves!;
        Assert.Equal(painted.Length, file.Length);
        for (var i = 0; i < painted.Length; i += 997) Assert.Equal((float)painted[i], (float)file[i], 0.01f);
    }

    [Theory]
    [InlineData("sunset_in_the_chalk_quarry_2k", 0.37, 0.39, 0.51, 0.56, 0.44, 0.36)]
    [InlineData("skylight", 0.61, 0.66, 0.70, 0.47, 0.49, 0.50)]
    public void A_white_surface_takes_the_light_of_its_sky(string name, float upR, float upG, float upB, float frontR, float frontG, float frontB)
    {
        var light = SkyLight.From(Paint(Sky(name), 1024));
        AssertNear(new(upR, upG, upB), light.On(Vector3.UnitY), 0.006f);
        AssertNear(new(frontR, frontG, frontB), light.On(Vector3.UnitZ), 0.006f);
    }

    [Fact]
    public void Painting_twice_gives_the_same_picture()
    {
        foreach (var sky in new[] { Sky("nature"), Sky("indoor_night") }) Assert.Equal(SkyPainter.Paint(sky, 256, 128), SkyPainter.Paint(sky, 256, 128));
    }

    // The edges of the picture meet behind the figure, in the middle of the first view.
    [Fact]
    public void No_seam_shows_where_the_picture_meets_itself()
    {
        foreach (var sky in PaintedSkies.All)
        {
            var picture = Paint(sky);
            var steps = Enumerable.Range(0, picture.Width).Select(x => Step(picture, x)).ToArray();
            var usual = steps[^9..^1].Concat(steps[..8]).Max();
            Assert.True(steps[^1] <= usual * 1.5f + 0.002f, $"{sky.Name}: {steps[^1]} from edge to edge, {usual} beside it");
        }
    }

    /// <summary>How much a column differs from the next one, on average.</summary>
    static float Step(Pixels picture, int x) =>
        Enumerable.Range(0, picture.Height).Average(y => (picture[x, y] - picture[(x + 1) % picture.Width, y]).Length());

    // Nine numbers against the sum over the whole picture, for a sky that is bright on one side.
    [Fact]
    public void Sky_light_comes_near_the_sum_over_all_directions()
    {
        var picture = new Pixels(64, 32, new Half[64 * 32 * 4]);
        for (var y = 0; y < 32; y++)
            for (var x = 0; x < 64; x++)
            {
                var d = Direction(x, y);
                var value = 0.5f + 0.3f * d.X + 0.15f * d.Y;
                picture[x, y] = new(ColorSpace.ToDisplay(new Vector3(value, value * value, 0.4f)), 1);
            }
        var light = SkyLight.From(picture);
        foreach (var normal in new[] { Vector3.UnitX, -Vector3.UnitX, Vector3.UnitY, -Vector3.UnitZ, Vector3.Normalize(new(1, 2, -3)) })
        {
            AssertNear(Sum(picture, normal), light.On(normal), 0.01f);
            var turned = Vector3.Transform(normal, Maths.AngleAxis(70, Vector3.UnitY));
            AssertNear(light.On(normal) * 2, light.Shown(70, 2).On(turned), 1e-4f);
        }
    }

    static Vector3 Direction(int x, int y)
    {
        var (azimuth, elevation) = (((x + 0.5f) / 64 * 2 - 1) * MathF.PI, ((y + 0.5f) / 32 - 0.5f) * MathF.PI);
        return new(MathF.Sin(azimuth) * MathF.Cos(elevation), MathF.Sin(elevation), MathF.Cos(azimuth) * MathF.Cos(elevation));
    }

    static Vector3 Sum(Pixels picture, Vector3 normal)
    {
        var (sum, weights) = (Vector3.Zero, 0f);
        for (var y = 0; y < 32; y++)
            for (var x = 0; x < 64; x++)
            {
                var d = Direction(x, y);
                var weight = MathF.Max(0, Vector3.Dot(d, normal)) * MathF.Sqrt(1 - d.Y * d.Y);
                sum += ColorSpace.ToLight(picture[x, y].AsVector3()) * weight;
                weights += weight;
            }
        return sum / weights;
    }

    static void AssertNear(Vector3 expected, Vector3 actual, float tolerance) =>
        Assert.True((expected - actual).Length() < tolerance * 1.8f, $"Expected {expected}, got {actual}");
}
