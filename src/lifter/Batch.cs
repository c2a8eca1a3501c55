/*
 * Holds the activations of a whole batch as flat matrices with one row per sample, so that each
 * layer becomes one matrix product. Fill every Input, call Run, read the Outputs, fill every
 * OutputGradient, then call Backpropagate, which leaves its result in WeightGradients. The weights
 * are read from the network on each call, so changes by AdamOptimizer take effect in the next Run.
 */
using System.Numerics;
using RuruzAdi.Vision;
using static RuruzAdi.Vision.Perceptron;

namespace Tovix.Lifter;

/// <summary>Runs a perceptron on many samples at once, which is ten times as fast, and finds the gradients of its weights.</summary>
sealed class Batch
{
    readonly Perceptron network;
    readonly int size;
    readonly float[][] activations;
    readonly float[][] activationGradients;
    /// <summary>
    /// Scratch space for transposed activations and weights alike, hence as long as the largest
    /// matrix of either kind.
    /// </summary>
    readonly float[] transposed;

    public Batch(Perceptron network, int size)
    {
        this.network = network;
        this.size = size;
        activations = Array.ConvertAll(network.Activations, layer => new float[layer.Length * size]);
        activationGradients = Array.ConvertAll(activations, static layer => new float[layer.Length]);
        WeightGradients = Array.ConvertAll(network.Weights, static layer => new float[layer.Length]);
        transposed = new float[activations.Concat(WeightGradients).Max(static matrix => matrix.Length)];
    }

    /// <summary>
    /// Laid out like the network's weights, with the biases last. They are sums over the samples,
    /// not averages, so any division by the batch size belongs in OutputGradient.
    /// </summary>
    public float[][] WeightGradients { get; }

    public Span<float> Input(int sample) => Row(activations[0], sample);

    public ReadOnlySpan<float> Output(int sample) => Row(activations[^1], sample);

    /// <summary>The derivative of the loss by each output. Fill it in before backpropagating.</summary>
    public Span<float> OutputGradient(int sample) => Row(activationGradients[^1], sample);

    public void Run()
    {
        for (var layer = 0; layer < network.Weights.Length; layer++)
        {
            var inputs = activations[layer];
            var outputs = activations[layer + 1];
            var width = outputs.Length / size;
            var weights = network.Weights[layer].AsSpan();
            // The last width entries are the biases; those before them form a matrix with a row
            // per input and a column per output.
            Matrix.Multiply(inputs, weights[..^width], outputs, width);
            var biases = AsVectors(weights[^width..]);
            for (var sample = 0; sample < size; sample++) AddScaled(AsVectors(Row(outputs, sample)), biases, 1);
            // The last layer skips the ReLU, so outputs can be negative.
            if (layer == network.Weights.Length - 1) break;
            foreach (ref var output in AsVectors(outputs)) output = Vector.MaxNative(output, Vector<float>.Zero);
        }
    }

    public void Backpropagate()
    {
        for (var layer = network.Weights.Length - 1; layer >= 0; layer--)
        {
            var inputs = activations[layer];
            var inputWidth = inputs.Length / size;
            var upstream = activationGradients[layer + 1];
            var width = upstream.Length / size;

            var gradients = WeightGradients[layer].AsSpan();
            var biasGradients = AsVectors(gradients[^width..]);
            // AddScaled accumulates, so sums from an earlier call would otherwise remain.
            biasGradients.Clear();
            for (var sample = 0; sample < size; sample++) AddScaled(biasGradients, AsVectors(Row(upstream, sample)), 1);
            Matrix.Transpose(inputs, transposed, inputWidth);
            // With 4 samples, 3 inputs and 2 outputs, 3×4 times 4×2 gives 3×2, the shape of the
            // weights.
            Matrix.Multiply(transposed.AsSpan(0, inputs.Length), upstream, gradients[..^width], width);
            // Nothing needs the gradient of the network's input.
            if (layer == 0) return;

            var weights = network.Weights[layer].AsSpan(0, inputWidth * width);
            // Reuses the scratch space, which is free once the product above is done.
            Matrix.Transpose(weights, transposed, width);
            Matrix.Multiply(upstream, transposed.AsSpan(0, weights.Length), activationGradients[layer], inputWidth);
            // The derivative of the ReLU between the layers.
            for (var i = 0; i < inputs.Length; i++)
                if (inputs[i] == 0) activationGradients[layer][i] = 0;
        }
    }

    /// <summary>
    /// For 4 samples of 8 values, sample 2 covers entries 16 to 23.
    /// </summary>
    Span<float> Row(float[] matrix, int sample) => matrix.AsSpan(matrix.Length / size * sample, matrix.Length / size);
}
