using Pose = RuruzAdi.LandmarkIds.Pose;

namespace RuruzAdi.Vision;

/// <summary>
/// Returns the legs to where they were a moment ago when something hides them, such as an arm before the lens. Just before that, the
/// network puts the knees on its edge, as if the person sat down. The legs follow the pictures again once the person has been seen for a
/// while.
/// </summary>
sealed class LegFilter
{
    const double SecondsBack = 0.25;
    const double SecondsToTrust = 0.25;
    const float ShareOfTrunk = 0.2f;   // Whoever sinks by that squats or sits down, which may hide the legs, too.

    readonly Queue<(Landmark[] Body, KeyPoint[] Points, double Time)> trusted = new();
    Landmark[]? previous;
    double time;
    double timeHidden = double.NegativeInfinity;

    /// <param name="body">Null if nobody was found. The first time, the answer is the last body with its earlier legs.</param>
    /// <param name="points">The points in the picture from which the body was made.</param>
    public Landmark[]? Apply(Landmark[]? body, KeyPoint[]? points, float seconds)
    {
        time += seconds;
        var shown = body ?? previous;
        if (body == null || points == null || previous != null && SeesLegs(previous) && !SeesLegs(body) && !HasSunk(points))
            timeHidden = time;
        previous = body;
        if (time < timeHidden + SecondsToTrust)
            return shown != null && trusted.TryPeek(out var before) ? [.. shown[..Pose.LEFT_KNEE], .. before.Body[Pose.LEFT_KNEE..]] : body;
        trusted.Enqueue((body!, points!, time));
        while (trusted.Peek().Time < time - SecondsBack) trusted.Dequeue();
        return body;
    }

    static bool SeesLegs(Landmark[] body) => body[Pose.LEFT_KNEE..].Any(static joint => joint.Visibility > 0);

    bool HasSunk(KeyPoint[] points)
    {
        if (!trusted.TryPeek(out var before)) return false;
        var chest = Height(before.Points, LinkModel.Shoulder);
        return Height(points, LinkModel.Shoulder) - chest > ShareOfTrunk * (Height(before.Points, LinkModel.Hip) - chest);
    }

    /// <summary>How far the middle of a pair of joints is below the top of the picture.</summary>
    static float Height(KeyPoint[] points, int left) => (points[left].Position.Y + points[left + 1].Position.Y) / 2;
}
