using System.Numerics;
using RuruzAdi.Vision;

namespace Tovix.Lifter;

static class Training
{
    const int BatchSize = 128;
    const float GuessWeight = 0.5f;
    const float InitialRate = 0.003f;

    /// <summary>The seeds are fixed, but another processor may round differently.</summary>
    public static DepthLifter Run(LinkModel model, Func<Random, Sample> nextSample, int samples)
    {
        var lifter = new DepthLifter(model);
        var optimizer = new AdamOptimizer(lifter.Network, new Random(1));
        var random = new Random(2);
        for (var count = 1; count <= samples; count++)
        {
            var (truth, seen) = nextSample(random);
            if (lifter.Lift(seen) is { } lifted)
            {
                var gradient = optimizer.OutputGradient;
                gradient.Clear();
                foreach (var link in model.Links)
                {
                    if (!link.IsVisible(seen)) continue;
                    // The loss is the absolute error of each link's depth. Where "towards the camera" and "away from it" are both
                    // plausible, a squared error would choose their mean, a flat limb.
                    var error = lifted[link.To].Z - lifted[link.From].Z - (truth[link.To].Z - truth[link.From].Z);
                    var slope = MathF.Sign(error) * model.MeanMeters / link.Meters;
                    gradient[link.To] += slope;
                    gradient[link.From] -= slope;
                }
                for (var i = 0; i < model.GuessedLinks.Length; i++)
                {
                    var link = model.GuessedLinks[i];
                    if (link.IsVisible(seen)) continue;
                    var error = lifted[link.To] - lifted[link.From] - (truth[link.To] - truth[link.From]);
                    (Vector3.Normalize(error) * GuessWeight).CopyTo(gradient[DepthLifter.GuessOutput(seen.Length, i)..]);
                }
                optimizer.Backpropagate();
            }
            if (count % BatchSize == 0) optimizer.Step(InitialRate * (1 - (float)count / samples));
        }
        return lifter;
    }
}
