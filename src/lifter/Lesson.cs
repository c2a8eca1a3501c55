using System.Numerics;
using RuruzAdi.Vision;

namespace Tovix.Lifter;

/// <summary>What one thread does for a step of the training: it shows random samples to the lifter and compares its answers.</summary>
sealed class Lesson(LinkModel model, DepthLifter lifter, Func<Random, Sample> nextSample, Random random)
{
    public const int Samples = 128;

    const float HiddenWeight = 0.5f;
    // Only directions reach the figure, but joints at a wrong distance are of no use to the smoothing of films.
    const float LengthWeight = 0.2f;
    const float ShortestLink = 0.02f;

    readonly Sample[] samples = new Sample[Samples];
    readonly float[] scales = new float[Samples];

    public Batch Batch { get; } = new(lifter.Network, Samples);

    public void FindGradients()
    {
        for (var i = 0; i < Samples; i++)
        {
            do samples[i] = nextSample(random);
            while ((scales[i] = lifter.Encode(samples[i].Seen, samples[i].FocalLength, Batch.Input(i))) == 0);
        }
        Batch.Run();
        for (var i = 0; i < Samples; i++)
        {
            var joints = lifter.Decode(Batch.Output(i), samples[i].Seen, scales[i], samples[i].FocalLength);
            Compare(joints, samples[i], Batch.OutputGradient(i));
        }
        Batch.Backpropagate();
    }

    /// <summary>
    /// The loss is the distance between the ends of the true and the lifted link. Where "towards the camera" and "away from it" are both
    /// plausible, the square of the distance would choose their mean, a flat limb.
    /// </summary>
    void Compare(Vector3[] joints, Sample sample, Span<float> gradient)
    {
        gradient.Clear();
        foreach (var link in model.Links)
        {
            var lifted = joints[link.To] - joints[link.From];
            var truth = sample.Truth[link.To] - sample.Truth[link.From];
            var length = MathF.Max(lifted.Length(), ShortestLink);
            var direction = lifted / length;
            var turn = Unit(direction - truth / MathF.Max(truth.Length(), ShortestLink));
            var slope = (turn - direction * Vector3.Dot(direction, turn)) / length + Unit(lifted - truth) * (LengthWeight / link.Meters);
            slope *= link.Weight * (link.IsVisible(sample.Seen) ? 1 : HiddenWeight);
            AddGradient(gradient, link.To, joints[link.To], slope, sample.FocalLength);
            AddGradient(gradient, link.From, joints[link.From], -slope, sample.FocalLength);
        }
    }

    static Vector3 Unit(Vector3 vector) => vector / MathF.Max(vector.Length(), 1e-3f);

    /// <summary>Follows the slope of the loss by a joint's position back through the perspective to the network's outputs.</summary>
    static void AddGradient(Span<float> gradient, int point, Vector3 joint, Vector3 slope, float focalLength)
    {
        var perspective = DepthLifter.Perspective(joint.Z, focalLength);
        var outputs = gradient[(point * DepthLifter.OutputsPerPoint)..];
        outputs[0] += slope.X * perspective;
        outputs[1] += slope.Y * perspective;
        outputs[2] += slope.Z + (slope.X * joint.X + slope.Y * joint.Y) / perspective / focalLength;
    }
}
