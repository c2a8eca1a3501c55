using RuruzAdi;
using RuruzAdi.Vision;
using Xunit;
using Pose = RuruzAdi.LandmarkIds.Pose;

namespace Tovix.Tests;

public sealed class LegFilterTests
{
    const float Standing = 0.45f;   // metres from the hips down to the knees
    const float Sitting = 0.1f;

    readonly LegFilter filter = new();

    /// <summary>An arm comes before the lens. In the last picture before that, the knees seem to be on its edge.</summary>
    [Theory]
    [InlineData(true)]   // It hides the whole person.
    [InlineData(false)]
    public void Legs_that_are_hidden_return_to_where_they_were_before_and_follow_again_later(bool isLost)
    {
        for (var i = 0; i < 10; i++) Assert.Equal(Standing, Follow(Standing));
        Follow(Sitting);
        Assert.Equal(Standing, isLost ? Lose() : Follow(Sitting, seesLegs: false));
        if (isLost) Assert.Null(Lose());
        Assert.Equal(Standing, Follow(Sitting));
        for (var i = 0; i < 5; i++) Follow(Sitting);
        Assert.Equal(Sitting, Follow(Sitting));
    }

    [Fact]
    public void Somebody_who_squats_down_until_the_legs_are_hidden_is_followed()
    {
        for (var i = 0; i < 10; i++) Follow(Standing);
        Follow(Sitting, chest: 150);
        Assert.Equal(Sitting, Follow(Sitting, seesLegs: false, chest: 170));
    }

    float? Lose() => KneeOf(filter.Apply(null, null, 1 / 15f));

    /// <returns>How far the knees are below the hips.</returns>
    float? Follow(float knee, bool seesLegs = true, float chest = 100)
    {
        var body = new Landmark[Detection.BodyPoints];
        Array.Fill(body, new(new(0, knee, 0), seesLegs ? 1 : 0), Pose.LEFT_KNEE, body.Length - Pose.LEFT_KNEE);
        var points = new KeyPoint[LinkModel.BodyKeyPoints];
        Array.Fill(points, new(new(100, chest), 0.9f));
        Array.Fill(points, new(new(100, chest + 100), 0.9f), LinkModel.Hip, points.Length - LinkModel.Hip);
        return KneeOf(filter.Apply(body, points, 1 / 15f));
    }

    static float? KneeOf(Landmark[]? body) => body?[Pose.LEFT_KNEE].Position.Y;
}
