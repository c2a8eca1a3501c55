using System.Numerics;
using System.Runtime.CompilerServices;
using RuruzAdi;
using RuruzAdi.Vision;
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class BodyNetworkTests
{
    // What TensorFlow.js gives when it runs the unconverted graph on waving.png, a picture of one of our figures.
    static readonly Vector2[] Expected =
    [
        new(96.0f, 37.0f), new(98.6f, 34.6f), new(92.9f, 35.1f), new(103.4f, 38.1f), new(90.3f, 39.1f),
        new(110.6f, 57.2f), new(84.3f, 55.0f), new(113.3f, 77.5f), new(65.1f, 64.3f), new(114.7f, 99.1f), new(57.2f, 45.8f),
        new(102.8f, 95.0f), new(87.2f, 94.8f), new(98.9f, 132.0f), new(82.7f, 133.5f), new(97.8f, 164.2f), new(85.8f, 165.6f),
    ];

    [WeightsFact]
    public void The_converted_network_agrees_with_the_original_graph_and_nearly_with_itself_in_a_mirror()
    {
        var picture = Pixels.Decode(File.ReadAllBytes(BesideThisFile("waving.png")))!;
        using var network = new BodyNetwork(Path.Combine(NetworkFinder.ShippedWeights, "body"));
        // Not scaled, because the original graph rounds colours.
        var crop = new Crop(new Vector2(picture.Width, picture.Height) / 2, new(BodyGraph.InputSide));
        var points = network.Detect(picture, crop);
        Assert.All(Expected, (expected, i) => Assert.InRange(Vector2.Distance(expected, points[i].Position), 0, 0.2f));

        var inMirror = LinkModel.WithSidesSwapped(network.Detect(picture, crop.Mirrored));
        Assert.All(Expected, (expected, i) => Assert.InRange(Vector2.Distance(expected, inMirror[i].Position), 0, 4));
    }

    static string BesideThisFile(string name, [CallerFilePath] string thisFile = "") =>
        Path.Combine(Path.GetDirectoryName(thisFile)!, name);
}
