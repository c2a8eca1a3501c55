/*
 * Checks the batched network against two independent references. Its outputs are compared with
 * single runs of the same Perceptron, and its weight gradients with slopes measured by nudging one
 * weight at a time. The batch must read the network's weights at each run, since the nudges are
 * made in the network's own arrays.
 */
using RuruzAdi.Vision;
using Tovix.Lifter;
using Xunit;

namespace Tovix.Tests;

/// <summary>The training of the depth lifters runs many samples at once.</summary>
public sealed class BatchTests
{
    const int Size = 6;
    const int Outputs = 16;
    const float Change = 1e-3f;

    readonly Random random = new(1);

    [Fact]
    public void A_batch_gives_the_answers_of_single_runs_and_the_slopes_that_small_changes_of_a_weight_show()
    {
        var network = new Perceptron(5, 32, 16, Outputs);
        foreach (var layer in network.Weights) Fill(layer);
        var batch = new Batch(network, Size);
        // The loss is the sum of factor times output, so its derivative by an output is just that
        // factor. That is why the factors are copied into OutputGradient unchanged.
        var factors = new float[Size][];
        for (var sample = 0; sample < Size; sample++)
        {
            Fill(batch.Input(sample));
            factors[sample] = new float[Outputs];
            Fill(factors[sample]);
            factors[sample].CopyTo(batch.OutputGradient(sample));
        }
        batch.Run();
        for (var sample = 0; sample < Size; sample++)
        {
            batch.Input(sample).CopyTo(network.Activations[0]);
            var single = network.Run();
            for (var i = 0; i < single.Length; i++) Assert.Equal(single[i], batch.Output(sample)[i], 1e-4f);
        }

        // This must come before the weights are nudged, because it belongs to the activations of
        // the last Run.
        batch.Backpropagate();
        for (var layer = 0; layer < network.Weights.Length; layer++)
        {
            var weights = network.Weights[layer];
            for (var i = 0; i < weights.Length; i++)
            {
                var weight = weights[i];
                weights[i] = weight + Change;
                var above = Loss();
                weights[i] = weight - Change;
                // A difference taken on both sides of the weight: the two losses lie 0.002 apart
                // in the weight.
                var slope = (above - Loss()) / (2 * Change);
                weights[i] = weight;
                Assert.Equal(slope, batch.WeightGradients[layer][i], 0.01);
            }
        }

        double Loss()
        {
            batch.Run();
            var loss = 0.0;
            for (var sample = 0; sample < Size; sample++)
                for (var i = 0; i < Outputs; i++)
                    loss += factors[sample][i] * batch.Output(sample)[i];
            return loss;
        }
    }

    /// <summary>
    /// Overwrites the caller's memory with values from -1 up to 1. The fixed seed makes each run of
    /// the test use the same numbers.
    /// </summary>
    void Fill(Span<float> values)
    {
        foreach (ref var value in values) value = random.NextSingle() * 2 - 1;
    }
}
