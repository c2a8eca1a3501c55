namespace RuruzAdi.Vision;

/// <summary>
/// Smooths the depths of a body from picture to picture. They shake more than the points that they are guessed from, and a wrong guess
/// for a single picture must not throw a limb from the front of the body to its back.
/// </summary>
sealed class DepthFilter
{
    const float CutoffHz = 2.5f;

    Landmark[]? previous;

    /// <summary>Changes the given landmarks. Null, for a subject that was lost, resets the filter.</summary>
    public Landmark[]? Apply(Landmark[]? body, float seconds)
    {
        if (body != null && previous != null)
        {
            var share = KeyPointFilter.Blend(CutoffHz, seconds);
            for (var i = 0; i < body.Length; i++)
            {
                if (body[i].Visibility != previous[i].Visibility) continue;
                var depth = float.Lerp(previous[i].Position.Z, body[i].Position.Z, share);
                body[i] = body[i] with { Position = body[i].Position with { Z = depth } };
            }
        }
        return previous = body;
    }
}
