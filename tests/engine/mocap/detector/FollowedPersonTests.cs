/*
 * Tests when a followed person counts as covered by somebody else. Each test starts a
 * FollowedPerson with a clear view and then repeats Advance, which moves the time on, and See,
 * which hands over the next detection. Being covered depends on how the view changes, on company
 * and on the time that has passed, so the order of these calls matters.
 */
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
        // The answer must depend on seconds and not on the number of pictures: 0.25 seconds are
        // one picture at the low rate and eight at the high one.
        foreach (var picturesPerSecond in new[] { 4, 30 })
        {
            // A drop from 0.8 to 0.4 counts only in company, and a drop to 0.7 is too small. The
            // state still holds after 1 second but has ended by 2.5.
            Assert.False(IsCoveredAfter(seconds: 0.25f, clarity: 0.4f, hasCompany: false, picturesPerSecond));
            Assert.False(IsCoveredAfter(seconds: 0.25f, clarity: 0.7f, hasCompany: true, picturesPerSecond));
            Assert.True(IsCoveredAfter(seconds: 0.25f, clarity: 0.4f, hasCompany: true, picturesPerSecond));
            Assert.True(IsCoveredAfter(seconds: 1, clarity: 0.4f, hasCompany: true, picturesPerSecond));
            Assert.False(IsCoveredAfter(seconds: 2.5f, clarity: 0.4f, hasCompany: true, picturesPerSecond));
        }
    }

    /// <summary>The network often guesses the hidden limbs, and is as sure of them as of the others.</summary>
    [Fact]
    public void Somebody_behind_a_passer_by_is_covered_until_shortly_afterwards()
    {
        // To cover somebody, one must overlap them and be larger. At 500 the passer-by is beside
        // the person, whose points reach from 300 to 340, and at size 0.7 he is too small.
        Assert.True(Seen(0.4f, x: 320, size: 1.3f).Covers(Seen(0.8f)));
        Assert.False(Seen(0.4f, x: 500, size: 1.3f).Covers(Seen(0.8f)));
        Assert.False(Seen(0.4f, x: 320, size: 0.7f).Covers(Seen(0.8f)));

        // The three calls below continue with this same person, so each starts from the state that
        // the one before has left.
        var person = new FollowedPerson();
        person.Start(Seen(0.8f), Picture);
        Assert.True(IsCoveredAfterNext(seconds: 0.5f, isBehind: true));
        Assert.False(IsCoveredAfterNext(seconds: 0.5f, isBehind: false));
        // Somebody who stays there would keep the figure still for ever.
        Assert.False(IsCoveredAfterNext(seconds: 2.5f, isBehind: true));

        bool IsCoveredAfterNext(float seconds, bool isBehind)
        {
            for (var time = 0f; time < seconds; time += 0.1f)
            {
                person.Advance(0.1f);
                person.See(Seen(0.8f), Picture, hasCompany: true, isBehind);
            }
            return person.IsCovered;
        }
    }

    static bool IsCoveredAfter(float seconds, float clarity, bool hasCompany, int picturesPerSecond)
    {
        var person = new FollowedPerson();
        person.Start(Seen(0.8f), Picture);
        // One clear view in company comes first, so that the loop starts with the loss of clarity
        // and not with the arrival of company.
        person.See(Seen(0.8f), Picture, hasCompany);
        for (var i = 0; i < seconds * picturesPerSecond; i++)
        {
            person.Advance(1f / picturesPerSecond);
            person.See(Seen(clarity), Picture, hasCompany);
        }
        return person.IsCovered;
    }

    /// <summary>
    /// Points zigzag between two columns, 40 * size apart, and go down by 15 * size. The size
    /// scales them from the first point, which stays at (x, 100).
    /// </summary>
    static DetectedPerson Seen(float clarity, int x = 300, float size = 1) => new(default, [.. Enumerable.Range(0, LinkModel.BodyKeyPoints)
        .Select(i => new KeyPoint(new Vector2(x, 100) + new Vector2(i % 2 * 40, i * 15) * size, clarity))]);
}
