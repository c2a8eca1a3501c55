using System.Numerics;
using System.Runtime.InteropServices;

namespace RuruzAdi.Vision;

/// <summary>Fully connected layers with ReLU between them. For SIMD, every width but the input's must be a multiple of 16.</summary>
sealed class Perceptron(params int[] widths)
{
    /// <summary>Per layer, a row for each input and a last row of biases. In this order an input of zero costs nothing.</summary>
    public float[][] Weights { get; } = [.. widths.Zip(widths.Skip(1), static (inputs, outputs) => new float[(inputs + 1) * outputs])];

    /// <summary>The input, which the caller fills in, followed by each layer's output in the last run.</summary>
    public float[][] Activations { get; } = Array.ConvertAll(widths, static width => new float[width]);

    public static Span<Vector<float>> AsVectors(Span<float> values) => MemoryMarshal.Cast<float, Vector<float>>(values);

    public static Span<Vector<float>> Row(float[] matrix, int row, int width) => AsVectors(matrix.AsSpan(row * width, width));

    public static void AddScaled(Span<Vector<float>> sum, Span<Vector<float>> addend, float factor)
    {
        for (var i = 0; i < sum.Length; i++) sum[i] += addend[i] * factor;
    }

    public ReadOnlySpan<float> Run()
    {
        for (var layer = 0; layer < Weights.Length; layer++)
        {
            var inputs = Activations[layer];
            var width = widths[layer + 1];
            var outputs = AsVectors(Activations[layer + 1]);
            Row(Weights[layer], inputs.Length, width).CopyTo(outputs);
            for (var i = 0; i < inputs.Length; i++)
                if (inputs[i] != 0) AddScaled(outputs, Row(Weights[layer], i, width), inputs[i]);
            if (layer == Weights.Length - 1) break;
            foreach (ref var output in outputs) output = Vector.MaxNative(output, Vector<float>.Zero);
        }
        return Activations[^1];
    }

    /// <summary>Half precision is enough for weights.</summary>
    public void Save(Stream file)
    {
        foreach (var layer in Weights) file.Write(MemoryMarshal.AsBytes(Array.ConvertAll(layer, static weight => (Half)weight).AsSpan()));
    }

    public void Load(Stream file)
    {
        foreach (var layer in Weights)
        {
            var halves = new Half[layer.Length];
            file.ReadExactly(MemoryMarshal.AsBytes(halves.AsSpan()));
            for (var i = 0; i < layer.Length; i++) layer[i] = (float)halves[i];
        }
    }
}
