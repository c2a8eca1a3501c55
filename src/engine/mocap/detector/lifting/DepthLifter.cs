using System.Numerics;

namespace RuruzAdi.Vision;

/// <summary>
/// Estimates the depths of 2D points with a small network, which src/lifter trains. It also moves points to where the joints are, as
/// detectors err in the same way again and again: they put hips too high, for example, and hidden hands at the edge of what hides them.
/// </summary>
sealed class DepthLifter(LinkModel model)
{
    public const int OutputsPerPoint = 3;

    const int InputsPerLink = 4;
    const int PlaceInputs = 3;
    // Whatever lies farther away, in typical lengths of a link, was not found at all.
    const float LongestLink = 4;
    // Relative to the distance of the body.
    const float NearestDepth = 0.25f;

    public Perceptron Network { get; } = new(
        model.Links.Length * InputsPerLink + model.PointCount + (model.Middle == null ? 0 : PlaceInputs),
        model.LifterWidth, model.LifterWidth, model.LifterWidth,
        (model.PointCount * OutputsPerPoint + 15) / 16 * 16);

    /// <summary>
    /// Where the joints are, in the unit of the points and relative to the place on the optical axis that is as far away as the body. Null
    /// if no link is visible.
    /// </summary>
    /// <param name="points">Relative to the middle of the picture.</param>
    /// <param name="focalLength">In the same unit. Infinite for a picture without perspective.</param>
    public Vector3[]? Lift(ReadOnlySpan<KeyPoint> points, float focalLength)
    {
        var scale = Encode(points, focalLength, Network.Activations[0]);
        return scale == 0 ? null : Decode(Network.Run(), points, scale, focalLength);
    }

    /// <summary>
    /// The input of the network. For each link: its vector relative to its typical length, its foreshortening, and a flag for a hidden
    /// link. For each point: its score, which is lower if something covers it. For a body: how near it is to the camera, and in which
    /// direction, as perspective distorts what is near.
    /// </summary>
    /// <returns>The scale that <see cref="Decode"/> needs, or 0 if no link is visible.</returns>
    public float Encode(ReadOnlySpan<KeyPoint> points, float focalLength, Span<float> input)
    {
        var scale = ApparentScale(points);
        if (scale == 0) return 0;
        foreach (var link in model.Links)
        {
            var vector = link.In(points) / (scale * link.Meters);
            var length = vector.Length();
            if (length > LongestLink) vector *= LongestLink / length;
            new Vector4(vector, (vector.Length() - 1) * 2, link.IsVisible(points) ? 0 : 1).CopyTo(input);
            input = input[InputsPerLink..];
        }
        for (var i = 0; i < points.Length; i++) input[i] = points[i].Score * 2 - 1;
        if (model.Middle is { } shoulders)
        {
            var middle = (points[shoulders.From].Position + points[shoulders.To].Position) / 2;
            (new Vector3(middle * 3, scale * 2) / focalLength - Vector3.UnitZ).CopyTo(input[points.Length..]);
        }
        return scale;
    }

    /// <summary>The joints from the output of the network.</summary>
    public Vector3[] Decode(ReadOnlySpan<float> outputs, ReadOnlySpan<KeyPoint> points, float scale, float focalLength)
    {
        var joints = new Vector3[points.Length];
        for (var i = 0; i < joints.Length; i++)
        {
            var flat = new Vector3(points[i].Position, 0) + new Vector3(outputs[(i * OutputsPerPoint)..]) * scale * model.MeanMeters;
            joints[i] = flat * new Vector3(new Vector2(Perspective(flat.Z, focalLength)), 1);
        }
        return joints;
    }

    /// <summary>The true size of a thing at that depth over its apparent one. What is nearer than the body seems too large.</summary>
    public static float Perspective(float depth, float focalLength) => MathF.Max(1 + depth / focalLength, NearestDepth);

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
}
