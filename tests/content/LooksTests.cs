/*
 * Checks colour grading on single colours, without rendering a picture. The default grading has to
 * return its input, while the filters, read anew by each test that uses them, have to keep the
 * order of brightness, the contrast of shadows and the greyness of one category.
 */
using System.Numerics;
using Xunit;

namespace Tovix.Content.Tests;

public sealed class LooksTests
{
    [Fact]
    public void Defaults_change_nothing()
    {
        foreach (var color in new Vector3[] { new(0), new(1), new(0.8f, 0.6f, 0.5f), new(0.1f, 0.7f, 0.3f) })
            Assert.True((new Grading().Apply(color) - color).Length() < 1e-5f);
    }

    // A non-monotonic curve would show as banding on faces.
    [Fact]
    public void Every_filter_is_monotonic_in_luminance()
    {
        foreach (var filter in Filter.ReadAll())
        {
            // Lies below black, so the first step has nothing to fall short of.
            var last = -1f;
            for (var i = 0; i <= 100; i++)
            {
                // The weights add up to 1, so an unfiltered grey has its own value as luminance.
                var luminance = Vector3.Dot(filter.Lookup.Apply(new(i / 100f)), new(0.2126f, 0.7152f, 0.0722f));
                Assert.True(luminance >= last - 0.002f, $"{filter.Category}/{filter.Key} at {i} %: {luminance} after {last}");
                last = luminance;
            }
        }
    }

    // A long shadow takes only a fifth of the ground's brightness, and would vanish where both fall on the same tone.
    [Fact]
    public void Few_tones_still_show_pale_shadows()
    {
        foreach (var filter in Filter.ReadAll().Where(static f => f.Lookup.Steps > 0))
            for (var ground = 0.3f; ground < 0.9f; ground += 0.02f)
            {
                var contrast = (filter.Lookup.Apply(new(ground)) - filter.Lookup.Apply(new(0.8f * ground))).Y;
                // At least 40 % of the plain contrast has to remain. On a ground of 0.5 the shadow
                // is 0.4, so the difference must exceed 0.04.
                Assert.True(contrast > 0.4f * 0.2f * ground, $"{filter.Key}: {contrast} on {ground}");
            }
    }

    [Fact]
    public void Black_and_white_has_nearly_no_colour()
    {
        foreach (var filter in Filter.ReadAll().Where(f => f.Category == "Black_white"))
        {
            var c = filter.Lookup.Apply(new(0.9f, 0.2f, 0.1f));
            Assert.True(Math.Max(c.X, Math.Max(c.Y, c.Z)) - Math.Min(c.X, Math.Min(c.Y, c.Z)) < 0.05f, $"{filter.Key}: {c}");
        }
    }
}
