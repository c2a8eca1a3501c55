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
        Assert.False(IsCoveredAfter(pictures: 1, clarity: 0.4f, hasCompany: false));
        Assert.False(IsCoveredAfter(pictures: 1, clarity: 0.7f, hasCompany: true));
        Assert.True(IsCoveredAfter(pictures: 1, clarity: 0.4f, hasCompany: true));
        Assert.True(IsCoveredAfter(pictures: 10, clarity: 0.4f, hasCompany: true));
        Assert.False(IsCoveredAfter(pictures: 40, clarity: 0.4f, hasCompany: true));
    }

    static bool IsCoveredAfter(int pictures, float clarity, bool hasCompany)
    {
        var person = new FollowedPerson();
        person.Start(Seen(0.8f), Picture);
        person.See(Seen(0.8f), Picture, hasCompany);
        for (var i = 0; i < pictures; i++) person.See(Seen(clarity), Picture, hasCompany);
        return person.IsCovered;
    }

    static DetectedPerson Seen(float clarity) => new(default, [.. Enumerable.Range(0, LinkModel.BodyKeyPoints)
        .Select(i => new KeyPoint(new Vector2(300 + i % 2 * 40, 100 + i * 15), clarity))]);
}
