using System.Numerics.Tensors;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text.Json;

namespace RuruzAdi.Vision;

/// <summary>Reads the weights of a TensorFlow.js model and adds them to an ONNX graph as constants.</summary>
sealed class TfjsWeights
{
    readonly Dictionary<string, (int[] Shape, float[] Values)> tensors = [];
    readonly OnnxGraph graph;

    public TfjsWeights(OnnxGraph graph, JsonElement manifest, string dataPath)
    {
        this.graph = graph;
        ReadOnlySpan<byte> data = File.ReadAllBytes(dataPath);
        foreach (var entry in manifest[0].GetProperty("weights").EnumerateArray())
        {
            var shape = entry.GetProperty("shape").Deserialize<int[]>()!;
            var values = new float[shape.Aggregate(1, static (count, size) => count * size)];
            data = data[ReadValues(entry, data, values)..];
            tensors[entry.GetProperty("name").GetString()!] = (shape, values);
        }
    }

    public int InputChannels(string filter) => tensors[filter].Shape[2];

    public string Constant(string name) => graph.Constant(tensors[name].Values, tensors[name].Shape);

    /// <summary>A convolution filter, transposed from [row, column, input, output] to ONNX's [output, input, row, column].</summary>
    public string Filter(string name, bool isDepthwise = false)
    {
        // A depthwise filter has one output for each input, and ONNX counts those as outputs.
        int[] axes = isDepthwise ? [2, 3, 0, 1] : [3, 2, 0, 1];
        return graph.Node("Transpose", [Constant(name)], ("perm", axes));
    }

    /// <returns>The number of bytes that the values take.</returns>
    static int ReadValues(JsonElement entry, ReadOnlySpan<byte> data, Span<float> values)
    {
        if (!entry.TryGetProperty("quantization", out var quantization))
        {
            if (entry.GetProperty("dtype").ValueEquals("float32")) MemoryMarshal.Cast<byte, float>(data)[..values.Length].CopyTo(values);
            else TensorPrimitives.ConvertTruncating(MemoryMarshal.Cast<byte, int>(data)[..values.Length], values);
            return values.Length * 4;
        }
        if (quantization.GetProperty("dtype").ValueEquals("float16"))
        {
            TensorPrimitives.ConvertToSingle(MemoryMarshal.Cast<byte, Half>(data)[..values.Length], values);
            return values.Length * Unsafe.SizeOf<Half>();
        }
        var scale = quantization.GetProperty("scale").GetSingle();
        var min = quantization.GetProperty("min").GetSingle();
        for (var i = 0; i < values.Length; i++) values[i] = min + data[i] * scale;
        return values.Length;
    }
}
