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
        new(93.6f, 38.5f), new(96.8f, 35.8f), new(91.7f, 36.3f), new(103.3f, 39.3f), new(91.9f, 39.9f),
        new(111.7f, 58.4f), new(83.9f, 53.8f), new(114.8f, 83.3f), new(64.8f, 63.4f), new(113.5f, 102.6f), new(56.2f, 45.3f),
        new(103.1f, 95.8f), new(88.9f, 95.5f), new(100.0f, 133.0f), new(83.1f, 133.4f), new(97.3f, 166.8f), new(85.3f, 166.6f),
    ];

    [WeightsFact]
    public void The_converted_network_agrees_with_the_original_graph()
    {
        var picture = Pixels.Decode(File.ReadAllBytes(BesideThisFile("waving.png")))!;
        using var network = new BodyNetwork(Path.Combine(NetworkFinder.ShippedWeights, "body"));
        var points = network.DetectOnce(picture, Crop.Whole(picture));
        Assert.All(Expected, (expected, i) => Assert.InRange(Vector2.Distance(expected, points[i].Position), 0, 0.2f));
    }

    static string BesideThisFile(string name, [CallerFilePath] string thisFile = "") =>
        Path.Combine(Path.GetDirectoryName(thisFile)!, name);
}
