using System.Numerics;
using RuruzAdi.Vision;
using static RuruzAdi.Vision.Perceptron;

namespace Tovix.Lifter;

/// <summary>Trains a perceptron by backpropagation, with the Adam update rule.</summary>
sealed class AdamOptimizer
{
    const float MeanDecay = 0.9f;
    const float VarianceDecay = 0.999f;

    readonly Perceptron network;
    readonly float[][] activationGradients;
    readonly float[][] weightGradients;
    readonly float[][] means;
    readonly float[][] variances;
    int steps;

    /// <summary>Gives the network random weights to start from.</summary>
    public AdamOptimizer(Perceptron network, Random random)
    {
        this.network = network;
        activationGradients = ZerosLike(network.Activations);
        weightGradients = ZerosLike(network.Weights);
        means = ZerosLike(network.Weights);
        variances = ZerosLike(network.Weights);
        for (var layer = 0; layer < network.Weights.Length; layer++)
        {
            var inputs = network.Activations[layer].Length;
            var withoutBiases = network.Weights[layer].AsSpan(0, inputs * network.Activations[layer + 1].Length);
            foreach (ref var weight in withoutBiases) weight = random.Normal(0, MathF.Sqrt(1f / inputs));
        }
    }

    /// <summary>The derivative of the loss by each output of the network's last run. Fill it in before backpropagating.</summary>
    public Span<float> OutputGradient => activationGradients[^1];

    /// <summary>Adds the gradient of the last run to the batch.</summary>
    public void Backpropagate()
    {
        for (var layer = network.Weights.Length - 1; layer >= 0; layer--)
        {
            var inputs = network.Activations[layer];
            var width = activationGradients[layer + 1].Length;
            var upstream = AsVectors(activationGradients[layer + 1]);
            AddScaled(Row(weightGradients[layer], inputs.Length, width), upstream, 1);
            Array.Clear(activationGradients[layer]);
            for (var i = 0; i < inputs.Length; i++)
            {
                if (inputs[i] == 0) continue;
                AddScaled(Row(weightGradients[layer], i, width), upstream, inputs[i]);
                if (layer > 0) activationGradients[layer][i] = Dot(Row(network.Weights[layer], i, width), upstream);
            }
        }
    }

    /// <summary>Applies the batch and starts a new one.</summary>
    public void Step(float rate)
    {
        steps++;
        rate *= MathF.Sqrt(1 - MathF.Pow(VarianceDecay, steps)) / (1 - MathF.Pow(MeanDecay, steps));
        // Keeps the moments of unused weights from decaying into denormal numbers, which are slow.
        var epsilon = new Vector<float>(1e-12f);
        for (var layer = 0; layer < network.Weights.Length; layer++)
        {
            var weight = AsVectors(network.Weights[layer]);
            var gradient = AsVectors(weightGradients[layer]);
            var mean = AsVectors(means[layer]);
            var variance = AsVectors(variances[layer]);
            for (var i = 0; i < weight.Length; i++)
            {
                mean[i] = mean[i] * MeanDecay + gradient[i] * (1 - MeanDecay) + epsilon;
                variance[i] = variance[i] * VarianceDecay + gradient[i] * gradient[i] * (1 - VarianceDecay) + epsilon;
                weight[i] -= mean[i] * rate / Vector.SquareRoot(variance[i]);
            }
            gradient.Clear();
        }
    }

    static float[][] ZerosLike(float[][] arrays) => Array.ConvertAll(arrays, static array => new float[array.Length]);

    static float Dot(Span<Vector<float>> a, Span<Vector<float>> b)
    {
        var sum = Vector<float>.Zero;
        for (var i = 0; i < a.Length; i++) sum += a[i] * b[i];
        return Vector.Sum(sum);
    }
}
