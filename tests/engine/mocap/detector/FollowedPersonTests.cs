using System.Numerics;
using RuruzAdi.Vision;
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class FollowedPersonTests
{
    static readonly Pixels Picture = new(640, 480);

    /// <summary>The figure would take the limbs of whoever passes.</summary>
    [Fact]
    public void Somebody_in_company_who_is_suddenly_seen_badly_is_covered_but_not_for_long()
    {
        foreach (var picturesPerSecond in new[] { 4, 30 })
        {
            Assert.False(IsCoveredAfter(seconds: 0.25f, clarity: 0.4f, hasCompany: false, picturesPerSecond));
            Assert.False(IsCoveredAfter(seconds: 0.25f, clarity: 0.7f, hasCompany: true, picturesPerSecond));
            Assert.True(IsCoveredAfter(seconds: 0.25f, clarity: 0.4f, hasCompany: true, picturesPerSecond));
            Assert.True(IsCoveredAfter(seconds: 1, clarity: 0.4f, hasCompany: true, picturesPerSecond));
            Assert.False(IsCoveredAfter(seconds: 2.5f, clarity: 0.4f, hasCompany: true, picturesPerSecond));
        }
    }

    static bool IsCoveredAfter(float seconds, float clarity, bool hasCompany, int picturesPerSecond)
    {
        var person = new FollowedPerson();
        person.Start(Seen(0.8f), Picture);
        person.See(Seen(0.8f), Picture, hasCompany);
        for (var i = 0; i < seconds * picturesPerSecond; i++)
        {
            person.Advance(1f / picturesPerSecond);
            person.See(Seen(clarity), Picture, hasCompany);
        }
        return person.IsCovered;
    }

    static DetectedPerson Seen(float clarity) => new(default, [.. Enumerable.Range(0, LinkModel.BodyKeyPoints)
        .Select(i => new KeyPoint(new Vector2(300 + i % 2 * 40, 100 + i * 15), clarity))]);
}
