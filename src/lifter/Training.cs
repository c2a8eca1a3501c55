using System.Numerics;
using RuruzAdi.Vision;

namespace Tovix.Lifter;

static class Training
{
    const int BatchSize = 128;
    const float HiddenWeight = 0.5f;
    const float InitialRate = 0.0015f;

    /// <summary>The seeds are fixed, but another processor may round differently.</summary>
    public static DepthLifter Run(LinkModel model, Func<Random, Sample> nextSample, int samples)
    {
        var lifter = new DepthLifter(model);
        var optimizer = new AdamOptimizer(lifter.Network, new Random(1));
        var random = new Random(2);
        for (var count = 1; count <= samples; count++)
        {
            var sample = nextSample(random);
            if (lifter.Lift(sample.Seen, sample.FocalLength) is { } joints)
            {
                optimizer.OutputGradient.Clear();
                foreach (var link in model.Links)
                {
                    // The loss is the distance between the ends of the true and the lifted link. Where "towards the camera" and "away from
                    // it" are both plausible, the square of the distance would choose their mean, a flat limb.
                    var error = joints[link.To] - joints[link.From] - (sample.Truth[link.To] - sample.Truth[link.From]);
                    var weight = link.Weight * (link.IsVisible(sample.Seen) ? 1 : HiddenWeight) * model.MeanMeters / link.Meters;
                    var slope = error / MathF.Max(error.Length(), 1e-3f) * weight;
                    AddGradient(optimizer, link.To, joints[link.To], slope, sample.FocalLength);
                    AddGradient(optimizer, link.From, joints[link.From], -slope, sample.FocalLength);
                }
                optimizer.Backpropagate();
            }
            if (count % BatchSize == 0) optimizer.Step(InitialRate * (1 - (float)count / samples));
        }
        return lifter;
    }

    /// <summary>Follows the slope of the loss by a joint's position back through the perspective to the network's outputs.</summary>
    static void AddGradient(AdamOptimizer optimizer, int point, Vector3 joint, Vector3 slope, float focalLength)
    {
        var perspective = DepthLifter.Perspective(joint.Z, focalLength);
        var outputs = optimizer.OutputGradient[(point * DepthLifter.OutputsPerPoint)..];
        outputs[0] += slope.X * perspective;
        outputs[1] += slope.Y * perspective;
        outputs[2] += slope.Z + (slope.X * joint.X + slope.Y * joint.Y) / perspective / focalLength;
    }
}
