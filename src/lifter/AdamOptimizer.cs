/*
 * Trains a perceptron in place: the constructor overwrites its weights with random ones, and each
 * Step moves them against the gradients that the batches hold. Backpropagate has to run on every
 * batch before Step. The running moments and the step count carry over between calls, so one
 * optimizer should stay with one network.
 */
using System.Numerics;
using RuruzAdi.Vision;
using static RuruzAdi.Vision.Perceptron;

namespace Tovix.Lifter;

/// <summary>Changes the weights of a perceptron by their gradients, with the Adam update rule.</summary>
sealed class AdamOptimizer
{
    const float MeanDecay = 0.9f;
    const float VarianceDecay = 0.999f;

    readonly Perceptron network;
    readonly float[][] means;
    /// <summary>
    /// Running averages of the squared gradients, without subtracting the mean.
    /// </summary>
    readonly float[][] variances;
    int steps;

    /// <summary>Gives the network random weights to start from.</summary>
    public AdamOptimizer(Perceptron network, Random random)
    {
        this.network = network;
        means = ZerosLike(network.Weights);
        variances = ZerosLike(network.Weights);
        for (var layer = 0; layer < network.Weights.Length; layer++)
        {
            var inputs = network.Activations[layer].Length;
            // The biases lie behind the weights in the same array and keep their values. A layer
            // with 64 inputs gets a standard deviation of 0.125.
            var withoutBiases = network.Weights[layer].AsSpan(0, inputs * network.Activations[layer + 1].Length);
            foreach (ref var weight in withoutBiases) weight = random.Normal(0, MathF.Sqrt(1f / inputs));
        }
    }

    /// <param name="batches">Their gradients are added up.</param>
    public void Step(Batch[] batches, float rate)
    {
        steps++;
        // Makes up for moments that start at zero. In step 1 the factor is about 0.0316 / 0.1, so
        // a weight moves by roughly the rate, whatever the size of its gradient.
        rate *= MathF.Sqrt(1 - MathF.Pow(VarianceDecay, steps)) / (1 - MathF.Pow(MeanDecay, steps));
        // Keeps the moments of unused weights from decaying into denormal numbers, which are slow.
        var epsilon = new Vector<float>(1e-12f);
        for (var layer = 0; layer < network.Weights.Length; layer++)
        {
            var weight = AsVectors(network.Weights[layer]);
            var gradient = AsVectors(batches[0].WeightGradients[layer]);
            // The sum is written into the first batch's own gradients; the other batches keep
            // theirs. An empty array of batches throws above.
            foreach (var batch in batches[1..]) AddScaled(gradient, AsVectors(batch.WeightGradients[layer]), 1);
            var mean = AsVectors(means[layer]);
            var variance = AsVectors(variances[layer]);
            for (var i = 0; i < weight.Length; i++)
            {
                mean[i] = mean[i] * MeanDecay + gradient[i] * (1 - MeanDecay) + epsilon;
                variance[i] = variance[i] * VarianceDecay + gradient[i] * gradient[i] * (1 - VarianceDecay) + epsilon;
                weight[i] -= mean[i] * rate / Vector.SquareRoot(variance[i]);
            }
        }
    }

    static float[][] ZerosLike(float[][] arrays) => Array.ConvertAll(arrays, static array => new float[array.Length]);
}
