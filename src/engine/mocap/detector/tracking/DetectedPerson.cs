using System.Numerics;

namespace RuruzAdi.Vision;

/// <summary>Somebody whom the network has found in a picture. It also finds people in things.</summary>
/// <param name="Place">The crop in which they were seen.</param>
/// <param name="Points">In the order of <see cref="LinkModel.Body"/>, with raw scores.</param>
sealed record DetectedPerson(Crop Place, KeyPoint[] Points)
{
    const float ShoulderScore = 0.1f;
    const float UsableScore = 0.25f;
    const float PersonScore = 0.36f;
    const int PointsInPersonScore = 7;

    // Relative to the side of the crop.
    const float Margin = 1.2f;
    const float SearchMargin = 1.7f;

    public const float MaxLeanOfUpright = MathF.PI / 3;

    const float MinSizeInFront = 1.1f;   // relative to the person behind
    const float MetersToHide = 0.1f;

    const float HalfTrunkMeters = 0.12f;
    const float MaxFaceMeters = 0.26f;   // Twice the usual height. Limbs that point at the camera make people seem smaller.

    /// <summary>How sure the network is of the points, on average.</summary>
    public float Clarity { get; } = Points.Average(static point => point.Score);

    /// <summary>How large they are, whatever part of them is in the picture.</summary>
    public float PixelsPerMeter { get; } = SizeOf(Points);

    public Vector2 Nose => Points[LinkModel.Nose].Position;
    public Vector2 Chest => (Points[LinkModel.Shoulder].Position + Points[LinkModel.Shoulder + 1].Position) / 2;
    public Vector2 Hips => (Points[LinkModel.Hip].Position + Points[LinkModel.Hip + 1].Position) / 2;

    public bool IsSomebody =>
        Points.Select(static point => point.Score).OrderDescending().Take(PointsInPersonScore).Average() >= PersonScore
        && MathF.Max(Points[LinkModel.Shoulder].Score, Points[LinkModel.Shoulder + 1].Score) >= ShoulderScore;

    public bool IsUpright => MathF.Abs(LeanOfTrunk(Points)) < MaxLeanOfUpright;

    /// <summary>A leg and a forearm at the edge of a picture are nobody to copy.</summary>
    public bool HasUpperBody => Points.Take(LinkModel.Elbow).Count(IsUsable) >= 2;

    public static bool IsUsable(KeyPoint point) => point.Score >= UsableScore;

    /// <summary>Wider while a joint is missing; otherwise the crop would close in on the others and never find it again.</summary>
    public static Crop CropAround(KeyPoint[] raw)
    {
        var isComplete = raw.Skip(LinkModel.Shoulder).All(IsUsable);
        return Crop.Around(raw.Where(IsUsable).Select(static point => point.Position), isComplete ? Margin : SearchMargin);
    }

    /// <summary>How far the trunk is turned from upright, in the plane of the picture.</summary>
    public static float LeanOfTrunk(KeyPoint[] points)
    {
        var trunk = points[LinkModel.Shoulder].Position + points[LinkModel.Shoulder + 1].Position
            - points[LinkModel.Hip].Position - points[LinkModel.Hip + 1].Position;
        return MathF.Atan2(trunk.X, -trunk.Y);
    }

    /// <summary>Whether this face is theirs, but the trunk is that of somebody behind them.</summary>
    public bool IsTooSmallFor(Crop face) =>
        Vector2.Distance(Nose, face.Center) < face.Size.X && PixelsPerMeter * MaxFaceMeters < face.Size.X;

    /// <summary>Whether they are nearer to the camera than the other one, and hide a joint of their limbs.</summary>
    public bool Covers(DetectedPerson person) => PixelsPerMeter > MinSizeInFront * person.PixelsPerMeter
        && person.Points.Skip(LinkModel.Elbow).Any(point => MetersTo(point.Position) < MetersToHide);

    /// <summary>How far a place in the picture is from the lines between usable points and from the middle of the trunk.</summary>
    public float MetersTo(Vector2 place)
    {
        var nearest = Distance(Chest, Hips) - HalfTrunkMeters * PixelsPerMeter;
        foreach (var link in LinkModel.Body.Links)
            if (IsUsable(Points[link.From]) && IsUsable(Points[link.To]))
                nearest = MathF.Min(nearest, Distance(Points[link.From].Position, Points[link.To].Position));
        return MathF.Max(0, nearest) / PixelsPerMeter;

        float Distance(Vector2 start, Vector2 end)
        {
            var share = Math.Clamp(Vector2.Dot(place - start, end - start) / MathF.Max(1, Vector2.DistanceSquared(start, end)), 0, 1);
            return Vector2.Distance(place, Vector2.Lerp(start, end, share));
        }
    }

    static float SizeOf(KeyPoint[] points)
    {
        // The median, because limbs of a neighbour are too far away, and some point at the camera.
        var sizes = LinkModel.Body.Links.Where(link => IsUsable(points[link.From]) && IsUsable(points[link.To]))
            .Select(link => link.In(points).Length() / link.Meters).Order().ToArray();
        return sizes.Length == 0 ? 0 : sizes[sizes.Length / 2];
    }
}
