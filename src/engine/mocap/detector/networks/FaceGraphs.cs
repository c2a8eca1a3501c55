/*
 * Rebuilds three face networks in code and returns each as a serialized ONNX model. A static
 * factory creates an instance, whose constructor opens the graph and loads the weights that feed
 * constants into it, then runs one builder. The strings passed between methods are names of
 * results in that graph, so layers are added in the order data flows. An instance serves one
 * build, as its graph only grows.
 */
using System.Text.Json;
using static RuruzAdi.Vision.OnnxGraph;

namespace RuruzAdi.Vision;

/// <summary>The layers of the face networks, whose files hold only weights.</summary>
sealed class FaceGraphs
{
    readonly OnnxGraph graph;
    readonly TfjsWeights weights;

    FaceGraphs(string weightsFolder, string name, int inputSide)
    {
        var path = Path.Combine(weightsFolder, $"{name}_model");
        using var manifest = JsonDocument.Parse(File.ReadAllBytes($"{path}-weights_manifest.json"));
        graph = new(1, 3, inputSide, inputSide);
        weights = new(graph, manifest.RootElement, $"{path}.bin");
    }

    /// <summary>Outputs [1, 25, side / 32, side / 32]: x, y, width, height and score for each of five anchor boxes per cell.</summary>
    public static byte[] Boxes(string weightsFolder, int inputSide) =>
        new FaceGraphs(weightsFolder, "tiny_face_detector", inputSide).BuildBoxes();

    /// <summary>Outputs 68 pairs of x and y, from 0 to 1.</summary>
    public static byte[] Points(string weightsFolder) => new FaceGraphs(weightsFolder, "face_landmark_68", 112).BuildDense();

    /// <summary>Outputs a score for each <see cref="Feeling"/>.</summary>
    public static byte[] Feelings(string weightsFolder) => new FaceGraphs(weightsFolder, "face_expression", 112).BuildDense();

    /// <summary>
    /// The first five poolings halve the side, rounding up, and the last keeps it, so a side of 224
    /// ends as 7, which is 224 / 32.
    /// </summary>
    byte[] BuildBoxes()
    {
        const int Layers = 6;
        var x = Input;
        for (var layer = 0; layer < Layers; layer++)
        {
            x = layer == 0 ? Convolution(x, "conv0") : SeparableConvolution(x, $"conv{layer}");
            x = graph.Node("LeakyRelu", [x], ("alpha", 0.1f));
            // Without the padding, the last 2 by 2 window, at stride 1, would cost a row and a
            // column.
            x = graph.Node("MaxPool", [x], ("kernel_shape", new[] { 2, 2 }), Strides(layer == Layers - 1 ? 1 : 2), SamePadding);
        }
        return graph.ToModel(Convolution(x, "conv8"));
    }

    /// <summary>
    /// Each of the four blocks halves the side once, from 112 to 56, 28, 14 and 7. Averaging then
    /// leaves one number per channel for the final matrix product, which has no activation after
    /// it.
    /// </summary>
    byte[] BuildDense()
    {
        var x = DenseBlock(Convolution(Input, "dense0/conv0", Strides(2), SamePadding), "dense0");
        for (var block = 1; block < 4; block++) x = DenseBlock(SeparableConvolution(x, $"dense{block}/conv0", stride: 2), $"dense{block}");
        var features = graph.Node("Flatten", [graph.Node("GlobalAveragePool", [x])]);
        return graph.ToModel(graph.Node("Gemm", [features, weights.Constant("fc/weights"), weights.Constant("fc/bias")]));
    }

    /// <summary>Three more layers after a block's first, each fed with the sum of those before it.</summary>
    string DenseBlock(string firstLayer, string name)
    {
        var sum = graph.Node("Relu", [firstLayer]);
        var activated = sum;
        for (var layer = 1; layer < 4; layer++)
        {
            // The running sum stays unrectified from here on; only the copy that feeds the next
            // convolution passes through Relu. Stride 1 and same padding keep the sides equal for
            // the addition.
            sum = graph.Node("Add", [sum, SeparableConvolution(activated, $"{name}/conv{layer}")]);
            activated = graph.Node("Relu", [sum]);
        }
        return activated;
    }

    string Convolution(string x, string name, params (string, object)[] attributes) =>
        graph.Node("Conv", [x, weights.Filter($"{name}/filters"), weights.Constant($"{name}/bias")], attributes);

    string SeparableConvolution(string x, string name, int stride = 1)
    {
        var depthwise = $"{name}/depthwise_filter";
        // As many groups as input channels makes each channel meet only its own filter; the
        // pointwise step then mixes them.
        var groups = weights.InputChannels(depthwise);
        x = graph.Node("Conv", [x, weights.Filter(depthwise, isDepthwise: true)], ("group", groups), Strides(stride), SamePadding);
        return graph.Node("Conv", [x, weights.Filter($"{name}/pointwise_filter"), weights.Constant($"{name}/bias")]);
    }
}
