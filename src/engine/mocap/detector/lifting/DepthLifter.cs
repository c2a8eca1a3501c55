using System.Numerics;

namespace RuruzAdi.Vision;

/// <summary>
/// Estimates the depths of 2D points with a small network, which src/lifter trains. x and y stay as they were seen, so the pose always
/// matches the picture.
/// </summary>
sealed class DepthLifter(LinkModel model)
{
    const int InputsPerLink = 4;
    const int HiddenWidth = 128;
    // A depth for each point and a vector for each guessed link, padded to a whole number of SIMD vectors.
    const int OutputWidth = 48;

    public Perceptron Network { get; } = new(model.Links.Length * InputsPerLink, HiddenWidth, HiddenWidth, HiddenWidth, OutputWidth);

    /// <summary>Where a guessed link's vector starts among the network's outputs.</summary>
    public static int GuessOutput(int pointCount, int link) => pointCount + 3 * link;

    /// <summary>
    /// The points with a depth in their own unit, or null if no link is visible. The end of a guessed link that is not visible is put where
    /// it is likely to be.
    /// </summary>
    public Vector3[]? Lift(ReadOnlySpan<KeyPoint> points)
    {
        var scale = ApparentScale(points);
        if (scale == 0) return null;
        Encode(points, scale);
        var outputs = Network.Run();
        var lifted = new Vector3[points.Length];
        for (var i = 0; i < lifted.Length; i++) lifted[i] = new(points[i].Position, outputs[i] * scale * model.MeanMeters);
        for (var i = 0; i < model.GuessedLinks.Length; i++)
        {
            var link = model.GuessedLinks[i];
            if (link.IsVisible(points)) continue;
            lifted[link.To] = lifted[link.From] + new Vector3(outputs[GuessOutput(points.Length, i)..]) * scale * link.Meters;
        }
        return lifted;
    }

    /// <summary>The length of the visible links over their typical length.</summary>
    float ApparentScale(ReadOnlySpan<KeyPoint> points)
    {
        var apparent = 0f;
        var typical = 0f;
        foreach (var link in model.Links)
        {
            if (!link.IsVisible(points)) continue;
            apparent += link.In(points).Length();
            typical += link.Meters;
        }
        return apparent == 0 ? 0 : apparent / typical;
    }

    /// <summary>For each link: its vector relative to its typical length, its foreshortening, and a flag for a hidden link.</summary>
    void Encode(ReadOnlySpan<KeyPoint> points, float scale)
    {
        Span<float> input = Network.Activations[0];
        foreach (var link in model.Links)
        {
            var vector = link.In(points) / (scale * link.Meters);
            var features = link.IsVisible(points) ? new Vector4(vector, (vector.Length() - 1) * 2, 0) : Vector4.UnitW;
            features.CopyTo(input);
            input = input[InputsPerLink..];
        }
    }
}
