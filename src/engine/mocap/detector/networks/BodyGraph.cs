/*
 * Walks the TensorFlow.js graph backwards from the four heads and adds the matching ONNX nodes, so
 * only what a head depends on is converted. Build loads the graph and its weights, Convert
 * recurses through a node's inputs, and Convolution takes every operation but additions and
 * resizes. They share one growing graph and a table of converted nodes.
 */
using System.Globalization;
using System.Text.Json;

namespace RuruzAdi.Vision;

/// <summary>Converts the convolutional part of MoveNet's TensorFlow.js graph to ONNX, from the scaled colours to the four heads.</summary>
sealed class BodyGraph
{
    public const int InputSide = 256;

    const string Scope = "StatefulPartitionedCall/";
    /// <summary>
    /// BodyNetwork reads the outputs by index, so this order must match its centre map, heatmaps,
    /// regressions and offsets.
    /// </summary>
    static readonly string[] Heads = ["center_0/conv2d_4", "kpt_heatmap_0/conv2d_5", "kpt_regress_0/conv2d_6", "kpt_offset_0/conv2d_7"];

    readonly OnnxGraph graph = new(1, 3, InputSide, InputSide);
    /// <summary>
    /// This entry ends the recursion at the scaled colours, so nothing before that node is
    /// converted and the caller must scale the picture.
    /// </summary>
    readonly Dictionary<string, string> converted = new() { [$"{Scope}sub_1"] = OnnxGraph.Input };
    readonly Dictionary<string, JsonElement> nodes;
    readonly TfjsWeights weights;

    BodyGraph(JsonElement model, string dataPath)
    {
        nodes = model.GetProperty("modelTopology").GetProperty("node").EnumerateArray()
            .ToDictionary(static node => node.GetProperty("name").GetString()!);
        weights = new(graph, model.GetProperty("weightsManifest"), dataPath);
    }

    public static byte[] Build(string weightsFolder)
    {
        var path = Path.Combine(weightsFolder, "movenet-thunder");
        using var model = JsonDocument.Parse(File.ReadAllBytes($"{path}.json"));
        var body = new BodyGraph(model.RootElement, $"{path}.bin");
        return body.graph.ToModel([.. Heads.Select(head => body.Convert($"{Scope}{head}/BiasAdd"))]);
    }

    string Convert(string name)
    {
        // Branches that share a node reuse its output's name instead of adding it twice.
        if (converted.TryGetValue(name, out var result)) return result;
        var node = nodes[name];
        var inputs = node.GetProperty("input").Deserialize<string[]>()!;
        var operation = node.GetProperty("op").GetString()!;
        return converted[name] = operation switch
        {
            "AddV2" => graph.Node("Add", [Convert(inputs[0]), Convert(inputs[1])]),
            "ResizeBilinear" => graph.Node("Resize", [Convert(inputs[0]), "", graph.Constant([1, 1, 2, 2], 4)], ("mode", "linear")),
            _ => Convolution(node.GetProperty("attr"), inputs, operation),
        };
    }

    /// <summary>The inputs are the image, the filter and, in a fused convolution, the bias.</summary>
    string Convolution(JsonElement attributes, string[] inputs, string operation)
    {
        var isDepthwise = operation.Contains("Depthwise");
        // The strides are listed per dimension as batch, height, width, channels, so [1, 2, 2, 1]
        // gives 2, which serves both directions.
        var stride = int.Parse(List("strides", "i")[1].GetString()!, CultureInfo.InvariantCulture);
        var groups = isDepthwise ? weights.InputChannels(inputs[1]) : 1;
        string[] operands = [Convert(inputs[0]), weights.Filter(inputs[1], isDepthwise), .. inputs[2..].Select(weights.Constant)];
        var result = graph.Node("Conv", operands, ("group", groups), OnnxGraph.Strides(stride), OnnxGraph.SamePadding);
        if (!operation.Contains("Fused")) return result;

        // The activation comes last, after BiasAdd. If BiasAdd stands alone, neither comparison
        // matches and the result passes unchanged.
        var activation = List("fused_ops", "s").EnumerateArray().Last().GetBytesFromBase64();
        if (activation.SequenceEqual("Relu6"u8)) return graph.Node("Clip", [result, graph.Constant([0]), graph.Constant([6])]);
        return activation.SequenceEqual("Relu"u8) ? graph.Node("Relu", [result]) : result;

        JsonElement List(string name, string type) => attributes.GetProperty(name).GetProperty("list").GetProperty(type);
    }
}
