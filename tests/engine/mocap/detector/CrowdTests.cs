/*
 * Tests how people in one picture are told apart, with figures made by Standing instead of a
 * network. They cover hiding joints beside a painted-out neighbour, choosing whom to follow,
 * recognising a detection mixed from several people, and rejecting a face that is too large for a
 * body. Distances are in pixels, at 200 to the metre.
 */
using System.Numerics;
using RuruzAdi.Vision;
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class CrowdTests
{
    const int PixelsPerMeter = 200;

    /// <summary>The network would guess them at the border of what was painted out, and the figure would bend its arm there.</summary>
    [Fact]
    public void Joints_of_an_arm_beside_a_neighbour_who_was_painted_out_are_hidden()
    {
        var picture = new Pixels(640, 480);
        // The check below shows that a picture filled like this has nothing that counts as painted
        // out.
        Array.Fill(picture.Bytes, (byte)0x80);
        var person = Standing(200);
        Assert.All(Crowd.HideCutArms(person.Points, PixelsPerMeter, picture), static point => Assert.True(point.IsVisible));

        // The person's left wrist is at x = 252 and the neighbour's right one at 320 - 52 = 268,
        // so the painted area comes within a few pixels of that arm.
        var alone = Crowd.ShowOnly(person, [Standing(320)], picture);
        var hidden = Crowd.HideCutArms(person.Points, PixelsPerMeter, alone).Index().Where(static point => !point.Item.IsVisible);
        // These two constants are the indices of the left joints; the right ones follow at + 1 and
        // must stay visible.
        Assert.Equal([LinkModel.Elbow, LinkModel.Wrist], hidden.Select(static point => point.Index));
    }

    [Fact]
    public void Somebody_without_a_head_in_the_picture_is_copied_only_if_nobody_else_is_in_it()
    {
        var picture = new Pixels(640, 480);
        // Moves the nose to y = 70 - 110 = -40 and the shoulders to 0, so the whole head is above
        // the picture.
        var cut = Standing(320, top: -110);
        var whole = Standing(120);
        Assert.Same(whole, Crowd.InFront([cut, whole], picture));
        Assert.Same(cut, Crowd.InFront([cut], picture));
    }

    [Fact]
    public void Somebody_with_limbs_of_two_others_is_a_mixture_of_them()
    {
        var left = Standing(200);
        var right = Standing(320);
        // The nose and the right joints have even indices and come from one person, the left
        // joints from the other. Neither person alone explains the mixture.
        var mixture = new DetectedPerson(default, [.. left.Points.Select((point, i) => i % 2 == 0 ? point : right.Points[i])]);
        Assert.False(Crowd.IsPartOf([left], mixture));
        Assert.False(Crowd.IsPartOf([right], mixture));
        Assert.True(Crowd.IsPartOf([left, right], mixture));
        Assert.False(Crowd.IsPartOf([left, right], Standing(440)));
    }

    [Theory]
    [InlineData(0.13f, 0, false)]
    [InlineData(0.4f, 0, true)]
    [InlineData(0.4f, 150, false)]   // somebody else's
    public void A_large_face_does_not_belong_to_a_small_body(float faceMeters, int distance, bool isTooSmall)
    {
        // The faces are 0.13 * 200 = 26 and 0.4 * 200 = 80 pixels large. The last case moves the
        // large one 150 pixels away from the nose.
        var person = Standing(200);
        var face = new Crop(person.Nose + new Vector2(distance, 0), new(faceMeters * PixelsPerMeter));
        Assert.Equal(isTooSmall, person.IsTooSmallFor(face));
    }

    /// <summary>Somebody with hanging arms. The left one is on the right.</summary>
    static DetectedPerson Standing(int x, int top = 0)
    {
        (int X, int Y)[] left = [(6, 60), (12, 65), (35, 110), (50, 165), (52, 215), (20, 210), (20, 295), (20, 375)];
        // Each pair gives the left joint and then the right one, mirrored at x. With the nose in
        // front that makes 1 + 2 * 8 = 17 points.
        var places = left.SelectMany(point => new Vector2[] { new(x + point.X, top + point.Y), new(x - point.X, top + point.Y) });
        return new(default, [.. places.Prepend(new(x, top + 70)).Select(static place => new KeyPoint(place, 0.8f))]);
    }
}
