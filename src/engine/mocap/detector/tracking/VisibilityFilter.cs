using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>
/// Decides which joints of one person are in the picture, from the network's scores in the last few pictures. The limbs, the trunk and the
/// height of the figure all follow what is visible here, and have no thresholds of their own.
/// </summary>
sealed class VisibilityFilter
{
    const float BlendPerPicture = 0.35f;   // towards a higher score; a lower one counts at once
    const float ScoreToAppear = 0.3f;
    const float ScoreToStay = 0.2f;
    // The network takes the edge of a table for a knee, and guesses hips behind it or below the picture. A guess is too high, which looks
    // like a bow.
    const float LegScoreToAppear = 0.4f;
    const float ShareToStay = 0.5f;   // of its usual score. A leg that is suddenly seen half as well has been hidden.
    const float UsualPerPicture = 0.05f;   // towards a lower score; a higher one counts at once
    const float LegScoreWithoutHips = 0.5f;
    const float HipScoreWithoutLegs = 0.7f;
    const float KneeScoreOfFoot = 0.25f;   // What looks like a foot without a knee is a hand on a table.
    const float ShortestLegMeters = 0.13f;   // as it looks. A shorter one would point straight at the lens.

    // Relative to the side of the crop. The network puts a joint that has left the picture on its edge, often with a fair score.
    const float ArmBorder = 0.015f;
    const float HipBorder = 0.05f;
    const float LegBorder = 0.02f;
    // A joint that is on the way out is seen for longer than one that comes in. Otherwise it would come and go with every small movement.
    const float BorderToStay = 0.01f;

    readonly float[] scores = new float[LinkModel.BodyKeyPoints];
    readonly float[] usualScores = new float[LinkModel.BodyKeyPoints];
    KeyPoint[]? previous;

    public KeyPoint[] Apply(DetectedPerson person, Pixels picture)
    {
        var (crop, raw) = person;
        for (var i = 0; i < scores.Length; i++)
        {
            var border = i < LinkModel.Hip ? ArmBorder : i < LinkModel.Knee ? HipBorder : LegBorder;
            if (previous?[i].IsVisible == true) border -= BorderToStay;
            var score = Crop.IsInside(picture, raw[i].Position, border * crop.Size.X) ? raw[i].Score : 0;
            scores[i] = previous == null ? score : MathF.Min(score, float.Lerp(scores[i], score, BlendPerPicture));
            usualScores[i] = MathF.Max(raw[i].Score, float.Lerp(usualScores[i], raw[i].Score, UsualPerPicture));
        }
        for (var knee = LinkModel.Knee; knee < LinkModel.Ankle; knee++)
        {
            // Where legs are hidden or below the picture, the network puts a knee on the hips, or on a hand that lies before them.
            var hip = raw[knee - 2].Position;
            var foot = raw[knee + 2];
            var seesFoot = foot.Score >= ScoreToAppear && Crop.IsInside(picture, foot.Position, LegBorder * crop.Size.X);
            var length = MathF.Max(Vector2.Distance(raw[knee].Position, hip), seesFoot ? Vector2.Distance(foot.Position, hip) : 0);
            if (length < ShortestLegMeters * person.PixelsPerMeter) scores[knee] = 0;
            if (scores[knee] < KneeScoreOfFoot) scores[knee + 2] = 0;
        }
        var hipScore = MathF.Min(scores[LinkModel.Hip], scores[LinkModel.Hip + 1]);
        var legScore = scores[LinkModel.Knee..].Max();
        var seesHips = hipScore >= HipScoreWithoutLegs || hipScore >= ScoreToAppear && legScore >= LegScoreToAppear;
        // If the hips are outside the picture, a single joint of the legs is probably an elbow or a shoulder at its edge.
        var showsLegs = Crop.IsInside(picture, raw[LinkModel.Hip].Position, HipBorder * crop.Size.X)
            || Crop.IsInside(picture, raw[LinkModel.Hip + 1].Position, HipBorder * crop.Size.X)
            || scores[LinkModel.Knee..].Count(static score => score >= LegScoreWithoutHips) > 1;
        var points = new KeyPoint[raw.Length];
        for (var i = 0; i < points.Length; i++)
        {
            var threshold = previous?[i].IsVisible == true
                ? i < LinkModel.Hip ? ScoreToStay : Math.Clamp(ShareToStay * usualScores[i], ScoreToStay, LegScoreToAppear)
                : i < LinkModel.Hip ? ScoreToAppear
                : seesHips ? LegScoreToAppear : LegScoreWithoutHips;
            var isVisible = i switch
            {
                LinkModel.Shoulder or LinkModel.Shoulder + 1 => true,
                LinkModel.Hip or LinkModel.Hip + 1 => seesHips,
                _ => scores[i] >= threshold && (i < LinkModel.Hip || showsLegs),
            };
            points[i] = raw[i] with { IsVisible = isVisible };
        }
        return previous = points;
    }
}
