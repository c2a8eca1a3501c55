/*
 * Checks the painted skies and the light derived from them, without starting the engine. Sky picks
 * a design by name and Paint turns it into a panorama twice as wide as high, which covers all
 * directions. The tests compare such pictures with the shipped files, with themselves and with
 * expected light. For the light, Direction and Integrate form a slow reference that doesn't use
 * the calculation in SkyLight.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Tovix.Platform;
using Tovix3.Skies;
using Xunit;

namespace Tovix.Tests;

public sealed class SkyTests
{
    /// <summary>
    /// Fails if the name is missing or occurs twice.
    /// </summary>
    static SkyDesign Sky(string name) => PaintedSkies.All.Single(s => s.Name == name);

    static Pixels Paint(SkyDesign sky, int width = 256) => SkyPainter.Paint(sky, width, width / 2);

    /// <summary>A missing or outdated file causes no error, only a slower startup or a default sky that differs from its design.</summary>
    [Fact]
    public void The_shipped_default_sky_matches_a_freshly_painted_one()
    {
        var file = MemoryMarshal.Cast<byte, uint>(File.ReadAllBytes(Path.Combine(Paths.Shipped, PaintedSkies.DefaultFile)));
        var painted = PaintedSkies.PaintDefault().OpaqueHdr!;
        Assert.Equal(painted.Length, file.Length);
        // Samples every 997th pixel to save time. The values are unpacked first, as nearly equal
        // colours can have quite different bits.
        for (var i = 0; i < painted.Length; i += 997)
            AssertNear(SharedExponent.Unpack(painted[i]), SharedExponent.Unpack(file[i]), 0.01f);
    }

    [Fact]
    public void The_default_horizon_is_shipped_at_the_size_of_its_band()
    {
        var band = HorizonBand.Of(Sky(PaintedSkies.Default))!;
        // Four bytes per pixel.
        Assert.Equal(band.Width * band.Height * 4, new FileInfo(Path.Combine(Paths.Shipped, PaintedSkies.DefaultHorizonFile)).Length);
    }

    [Fact]
    public void The_land_ends_within_the_sharp_band_and_below_the_stars()
    {
        foreach (var sky in PaintedSkies.All.Where(s => s.Land != null))
        {
            var band = HorizonBand.Of(sky)!;
            var top = SkyLayers.Of(sky, band.Width / 2).Crisp.Where(layer => layer is not DiscLayer).Max(layer => layer.Top);
            // Land must end a degree or more below the top of the band, and may reach at most one
            // degree above the lowest stars. Without stars the limit is 90 + 1 degrees, which no
            // elevation exceeds.
            Assert.True(top <= band.Top - 1 && top <= (sky.Stars?.Low ?? 90) + 1, $"{sky.Name} rises to {top} degrees");
        }
    }

    [Theory]
    [InlineData("sunset_in_the_chalk_quarry_2k", 0.376, 0.39, 0.519, 0.51, 0.454, 0.465)]
    [InlineData("skylight", 0.61, 0.66, 0.70, 0.47, 0.49, 0.50)]
    public void Skies_have_the_expected_irradiance(string name, float upR, float upG, float upB, float frontR, float frontG, float frontB)
    {
        var light = SkyLight.From(Paint(Sky(name), 1024));
        AssertNear(new(upR, upG, upB), light.Evaluate(Vector3.UnitY), 0.006f);
        AssertNear(new(frontR, frontG, frontB), light.Evaluate(Vector3.UnitZ), 0.006f);
    }

    [Fact]
    public void Painting_twice_gives_the_same_picture()
    {
        // Compares for exact equality, so painting may not depend on unseeded random numbers or on
        // the order of parallel work.
        foreach (var sky in new[] { Sky("nature"), Sky("indoor_night") })
            Assert.Equal(Paint(sky).OpaqueHdr, Paint(sky).OpaqueHdr);
    }

    // The image's left and right edges meet behind the figure, in the centre of the initial view.
    [Fact]
    public void Skies_wrap_without_a_visible_seam()
    {
        foreach (var sky in PaintedSkies.All)
        {
            var picture = Paint(sky);
            var steps = Enumerable.Range(0, picture.Width).Select(x => ColumnDifference(picture, x)).ToArray();
            // The largest step among the eight pairs of columns on either side of the seam; the
            // last step, from the right edge to the left one, is the seam itself. The added 0.002
            // allows for skies so even that the typical step is almost 0.
            var typical = steps[^9..^1].Concat(steps[..8]).Max();
            Assert.True(steps[^1] <= typical * 1.5f + 0.002f, $"{sky.Name}: {steps[^1]} from edge to edge, {typical} beside it");
        }
    }

    /// <summary>The mean difference between a column and the next one.</summary>
    static float ColumnDifference(Pixels picture, int x) =>
        Enumerable.Range(0, picture.Height).Average(y => (picture[x, y] - picture[(x + 1) % picture.Width, y]).Length());

    // Compares the spherical harmonics with brute-force integration, for a sky that is brighter on one side.
    [Fact]
    public void Sky_light_approximates_the_integral_over_all_directions()
    {
        var picture = new Pixels(64, 32, new Half[64 * 32 * 4]);
        for (var y = 0; y < 32; y++)
            for (var x = 0; x < 64; x++)
            {
                var d = Direction(x, y);
                var value = 0.5f + 0.3f * d.X + 0.15f * d.Y;
                // Red follows the value, green its square and blue is constant, so that the
                // channels differ in shape. Pictures hold display colours, hence the conversion,
                // which Integrate reverses.
                picture[x, y] = new(ColorSpace.ToDisplay(new Vector3(value, value * value, 0.4f)), 1);
            }
        var light = SkyLight.From(picture);
        foreach (var normal in new[] { Vector3.UnitX, -Vector3.UnitX, Vector3.UnitY, -Vector3.UnitZ, Vector3.Normalize(new(1, 2, -3)) })
        {
            AssertNear(Integrate(picture, normal), light.Evaluate(normal), 0.01f);
            var rotated = Vector3.Transform(normal, Maths.AngleAxis(70, Vector3.UnitY));
            // Turning the light by 70 degrees and doubling it must equal looking up the unturned
            // normal and doubling the result.
            AssertNear(light.Evaluate(normal) * 2, light.Transformed(70, 2).Evaluate(rotated), 1e-4f);
        }
    }

    /// <summary>
    /// The direction through the centre of a pixel in the 64 by 32 picture. The middle column looks
    /// along +Z and row 0 down: row 31 has an elevation of 87 degrees.
    /// </summary>
    static Vector3 Direction(int x, int y)
    {
        var azimuth = ((x + 0.5f) / 64 * 2 - 1) * MathF.PI;
        var elevation = ((y + 0.5f) / 32 - 0.5f) * MathF.PI;
        return new(MathF.Sin(azimuth) * MathF.Cos(elevation), MathF.Sin(elevation), MathF.Cos(azimuth) * MathF.Cos(elevation));
    }

    static Vector3 Integrate(Pixels picture, Vector3 normal)
    {
        var sum = Vector3.Zero;
        var weights = 0f;
        for (var y = 0; y < 32; y++)
            for (var x = 0; x < 64; x++)
            {
                var d = Direction(x, y);
                // The cosine to the normal, with directions behind the surface cut off, times the
                // cosine of the elevation, because pixels near the poles cover less of the sphere.
                var weight = MathF.Max(0, Vector3.Dot(d, normal)) * MathF.Sqrt(1 - d.Y * d.Y);
                sum += ColorSpace.ToLinear(picture[x, y].AsVector3()) * weight;
                weights += weight;
            }
        // Dividing by the weights makes this a mean: an even sky gives back its own colour.
        return sum / weights;
    }

    /// <summary>
    /// The factor is just above the square root of 3, so three channels that are each off by the
    /// tolerance still pass.
    /// </summary>
    static void AssertNear(Vector3 expected, Vector3 actual, float tolerance) =>
        Assert.True((expected - actual).Length() < tolerance * 1.8f, $"Expected {expected}, got {actual}");
}
