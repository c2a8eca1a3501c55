using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi.Vision;

/// <summary>
/// Reads what a face shows. Its 68 points give the shape of the mouth, but they hardly follow brows and eyelids: a network that names
/// feelings stands in for the brows, and the lids are looked for in the picture.
/// </summary>
sealed class ExpressionReader(string weightsFolder) : IDisposable
{
    // Indices of the face points. Right is the person's right.
    const int NoseBase = 33;
    const int RightMouthCorner = 48;
    const int LeftMouthCorner = 54;
    const int RightEye = 36;
    const int LeftEye = 42;
    const int PointsPerEye = 6;

    // Millimetres on a head of usual size. All limits are fitted to renderings of the built-in figures and of measured faces, whose
    // weights are known, and to a few photographs.
    const float MouthWidthAtRest = 47;
    const float NoseToMouthCornerAtRest = 23;
    const float FullSmile = 35;   // the way of the corner, and what the network says
    const float HappySmile = 16;   // what the opinion of the network is worth
    const float WideMouth = 3.5f;
    const float FunnelledMouth = -19.5f;
    const float AngryBrows = 14.7f;   // above the corners of the eyes
    const float BrowsAtRest = 16.7f;

    // An open eye has the upright edges of its iris. A closed one has only a line across. These are limits of the squares of upright
    // over level differences in brightness.
    const float ClosedEye = 0.13f;
    const float OpenEye = 0.16f;
    const float WinkRatio = 6;   // between both eyes; sunglasses and shadows, as that of the nose on one eye, differ less
    const float MinEyeWidthPx = 10;

    const float CutoffHz = 2.5f;

    static readonly Vector4 luminance = new(0.3f, 0.59f, 0.11f, 0);
    static readonly int[] eyeCorners = [36, 39, 42, 45];
    static readonly int[] browEnds = [17, 21, 22, 26];

    readonly ImageNetwork feelings = new(FaceGraphs.Feelings(weightsFolder), new(122.782f, 117.001f, 104.298f), new(255));
    Dictionary<string, float>? previous;

    /// <summary>Null, for a face that was lost, resets the smoothing.</summary>
    /// <param name="seconds">The time since the previous picture, or infinity for no smoothing.</param>
    public FaceExpression? Read(Pixels picture, KeyPoint[]? face, float seconds)
    {
        if (face == null)
        {
            previous = null;
            return null;
        }
        var weights = Weights(picture, face);
        if (previous != null)
        {
            var share = KeyPointFilter.Blend(CutoffHz, seconds);
            foreach (var (shape, weight) in previous) weights[shape] = float.Lerp(weight, weights[shape], share);
        }
        previous = weights;
        return new(weights);
    }

    public void Dispose() => feelings.Dispose();

    Dictionary<string, float> Weights(Pixels picture, KeyPoint[] face)
    {
        var chances = Chances(picture, face);
        float Chance(Feeling feeling) => chances[(int)feeling];

        var head = new HeadFit(face);
        var rightCorner = head.FromFront(RightMouthCorner);
        var leftCorner = head.FromFront(LeftMouthCorner);
        var widened = leftCorner.X - rightCorner.X - MouthWidthAtRest;
        var noseBase = head.FromFront(NoseBase).Y;
        var (rightSmile, leftSmile) = (Smile(rightCorner), Smile(leftCorner));
        var unsmiling = 1 - (rightSmile + leftSmile) / 2;

        // Whoever shouts looks surprised to the network, but lowers the brows.
        var browHeight = eyeCorners.Average(point => head.FromFront(point).Y) - browEnds.Average(point => head.FromFront(point).Y);
        var raised = Share(browHeight, AngryBrows, BrowsAtRest);
        var startled = Chance(Feeling.Surprised) + Chance(Feeling.Fearful);
        var annoyed = Chance(Feeling.Angry) + Chance(Feeling.Disgusted);
        var browUp = MathF.Max(startled * raised, 0.4f * Chance(Feeling.Sad));
        var browDown = MathF.Max(annoyed, startled * (1 - raised));
        var frown = (0.9f * Chance(Feeling.Sad) + 0.6f * annoyed) * unsmiling;
        var (rightEye, leftEye) = ClosedEyes(picture, face);
        return new()
        {
            ["mouthSmileLeft"] = leftSmile,
            ["mouthSmileRight"] = rightSmile,
            ["mouthFrownLeft"] = frown,
            ["mouthFrownRight"] = frown,
            ["mouthWide"] = Share(widened, 1, WideMouth) * Share(head.MouthOpening, 0, 0.25f) * unsmiling,
            ["mouthFunnel"] = Share(widened, 0, FunnelledMouth) * Share(head.MouthOpening, 0, 0.25f),
            ["browUpLeft"] = browUp,
            ["browUpRight"] = browUp,
            ["browDownLeft"] = browDown,
            ["browDownRight"] = browDown,
            ["eyeBlinkLeft"] = leftEye,
            ["eyeBlinkRight"] = rightEye,
        };

        float Smile(Vector2 corner) => Share(
            widened + NoseToMouthCornerAtRest - (corner.Y - noseBase) + HappySmile * Chance(Feeling.Happy), 0, FullSmile);
    }

    float[] Chances(Pixels picture, KeyPoint[] face)
    {
        var crop = FaceTracker.LevelCrop(Array.ConvertAll(face, static point => point.Position));
        var scores = feelings.Run(picture, crop)[0].Values;
        var largest = scores.Max();
        var chances = Array.ConvertAll(scores, score => MathF.Exp(score - largest));
        var sum = chances.Sum();
        return Array.ConvertAll(chances, chance => chance / sum);
    }

    static (float Right, float Left) ClosedEyes(Pixels picture, KeyPoint[] face)
    {
        var right = UprightEdges(picture, face.AsSpan(RightEye, PointsPerEye));
        var left = UprightEdges(picture, face.AsSpan(LeftEye, PointsPerEye));
        if (MathF.Max(right, left) < WinkRatio * MathF.Min(right, left)) right = left = MathF.Sqrt(right * left);
        return (Share(right, OpenEye, ClosedEye), Share(left, OpenEye, ClosedEye));
    }

    /// <summary>The energy of upright edges between the corners of the eye, over that of level ones.</summary>
    static float UprightEdges(Pixels picture, ReadOnlySpan<KeyPoint> eye)
    {
        var across = eye[3].Position - eye[0].Position;
        if (across.Length() < MinEyeWidthPx) return 1;
        var down = new Vector2(-across.Y, across.X);
        var center = Vector2.Zero;
        foreach (var point in eye) center += point.Position / eye.Length;
        // Lids meet somewhere below the middle.
        var least = 1f;
        for (var step = 0; step <= 2; step++) least = MathF.Min(least, UprightEdges(picture, center + down * (0.1f * step), across, down));
        return least;
    }

    /// <param name="across">Along the eye, as long as that.</param>
    static float UprightEdges(Pixels picture, Vector2 center, Vector2 across, Vector2 down)
    {
        const int Columns = 16;
        const int Rows = 8;
        const float Width = 0.6f;   // all relative to the width of the eye
        const float Height = 0.5f;
        const float HalfStep = 0.05f;
        var upright = 0f;
        var level = 1f;
        for (var row = 0; row < Rows; row++)
            for (var column = 0; column < Columns; column++)
            {
                var place = center + across * (((column + 0.5f) / Columns - 0.5f) * Width) + down * (((row + 0.5f) / Rows - 0.5f) * Height);
                upright += SquaredDifference(place, across * HalfStep);
                level += SquaredDifference(place, down * HalfStep);
            }
        return upright / level;

        float SquaredDifference(Vector2 place, Vector2 step)
        {
            var difference = Vector4.Dot(
                ImageNetwork.SampleBilinear(picture, place + step) - ImageNetwork.SampleBilinear(picture, place - step), luminance);
            return difference * difference;
        }
    }

    /// <summary>How far a value is on the way from one limit to the other, from 0 to 1.</summary>
    static float Share(float value, float from, float to) => Math.Clamp((value - from) / (to - from), 0, 1);
}
