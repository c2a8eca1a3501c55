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
        using var data = new BinaryReader(new MemoryStream(File.ReadAllBytes(dataPath)));
        foreach (var entry in manifest[0].GetProperty("weights").EnumerateArray())
        {
            var shape = entry.GetProperty("shape").Deserialize<int[]>()!;
            var values = new float[shape.Aggregate(1, static (count, size) => count * size)];
            ReadValues(entry, data, values);
            tensors[entry.GetProperty("name").GetString()!] = (shape, values);
        }
    }

    public int InputChannels(string filter) => tensors[filter].Shape[2];

    public string Constant(string name) => graph.Constant(tensors[name].Values, tensors[name].Shape);

    /// <summary>A convolution filter, transposed from [row, column, input, output] to ONNX's [output, input, row, column].</summary>
    public string Filter(string name, bool isDepthwise = false)
    {
        var (shape, values) = tensors[name];
        var taps = shape[0] * shape[1];
        var inputs = isDepthwise ? 1 : shape[2];
        var outputs = isDepthwise ? shape[2] : shape[3];
        var transposed = new float[values.Length];
        var next = 0;
        for (var tap = 0; tap < taps; tap++)
            for (var input = 0; input < inputs; input++)
                for (var output = 0; output < outputs; output++)
                    transposed[(output * inputs + input) * taps + tap] = values[next++];
        return graph.Constant(transposed, outputs, inputs, shape[0], shape[1]);
    }

    static void ReadValues(JsonElement entry, BinaryReader data, Span<float> values)
    {
        // In these models only the integer tensors are not quantized.
        if (!entry.TryGetProperty("quantization", out var quantization))
        {
            foreach (ref var value in values) value = data.ReadInt32();
        }
        else if (quantization.GetProperty("dtype").ValueEquals("float16"))
        {
            foreach (ref var value in values) value = (float)data.ReadHalf();
        }
        else
        {
            var scale = quantization.GetProperty("scale").GetSingle();
            var min = quantization.GetProperty("min").GetSingle();
            foreach (ref var value in values) value = min + data.ReadByte() * scale;
        }
    }
}
