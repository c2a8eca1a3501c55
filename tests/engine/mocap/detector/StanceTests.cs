using System.Numerics;
using RuruzAdi.Vision;
using Xunit;

namespace Tovix.Tests;

public sealed class StanceTests
{
    const float PixelsPerMeter = 200;

    static readonly KeyPoint[] Seen = [.. Enumerable.Repeat(new KeyPoint(default, 1), LinkModel.BodyKeyPoints)];

    [Theory]
    [InlineData(0, 0.4f, -0.12f, 0)]   // The depth of a knee is a guess.
    [InlineData(0, 0.1f, -0.4f, -0.4f)]   // sits
    [InlineData(0.25f, 0.35f, -0.12f, -0.12f)]   // The picture shows that the knee is bent.
    public void Only_legs_that_look_straight_are_stretched(float x, float y, float z, float expected)
    {
        var joints = Body(new(0, -0.5f, 0), new(x, y, z), new(0, 0.8f, 0));
        Stance.StraightenLegs(Seen, joints);
        Assert.Equal(expected, joints[LinkModel.Knee].Z / PixelsPerMeter, 0.01f);
        Assert.Equal(expected, joints[LinkModel.Knee + 1].Z / PixelsPerMeter, 0.01f);
    }

    [Theory]
    [InlineData(-0.17f, 0.27f, 0, 0.33f)]   // The camera looks down.
    [InlineData(-0.06f, -0.3f, 0, -0.27f)]   // Only the legs lean.
    [InlineData(-0.06f, -0.3f, 0.4f, 0)]   // on one leg, or in a jump
    public void Somebody_who_stands_does_not_fall_over(float chestZ, float feetZ, float lift, float expectedLean)
    {
        var joints = Body(new(0, -0.5f, chestZ), new(0, 0.4f, feetZ / 2), new(0, 0.8f, feetZ));
        joints[LinkModel.Ankle].Y -= lift * PixelsPerMeter;
        Assert.Equal(expectedLean, Stance.LeanOfCamera(Seen, joints), 0.02f);
    }

    [Theory]
    [InlineData(0.15f, false, -0.29f, 0)]   // The camera looks up.
    [InlineData(-0.15f, false, 0, -0.15f)]   // leans on a table
    [InlineData(0.4f, false, 0, 0.4f)]   // leans back in a chair
    [InlineData(0.15f, true, 0, 0.15f)]   // The feet tell more.
    public void Somebody_without_feet_in_the_picture_hardly_leans_back(float chestZ, bool seesFeet, float expectedLean, float expectedZ)
    {
        var joints = Body(new(0, -0.5f, chestZ), new(0, 0.4f, 0), new(0, 0.8f, 0));
        var seen = Seen.Select((point, i) => point with { IsVisible = seesFeet || i < LinkModel.Ankle }).ToArray();
        Assert.Equal(expectedLean, Stance.StraightenTrunk(seen, joints), 0.02f);
        Assert.Equal(expectedZ, (joints[LinkModel.Shoulder].Z - joints[LinkModel.Hip].Z) / PixelsPerMeter, 0.01f);
    }

    /// <summary>Somebody whose both sides are alike, in metres from the hips. The camera looks along +z.</summary>
    static Vector3[] Body(Vector3 shoulder, Vector3 knee, Vector3 ankle)
    {
        var joints = new Vector3[LinkModel.BodyKeyPoints];
        for (var side = 0; side < 2; side++)
        {
            joints[LinkModel.Shoulder + side] = shoulder * PixelsPerMeter;
            joints[LinkModel.Knee + side] = knee * PixelsPerMeter;
            joints[LinkModel.Ankle + side] = ankle * PixelsPerMeter;
        }
        return joints;
    }
}
