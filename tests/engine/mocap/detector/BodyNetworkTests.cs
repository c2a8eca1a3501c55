/*
 * Tests the body network in two ways. One test runs the shipped weights on a real picture and
 * compares the joints with recorded positions, straight and mirrored. The other needs no weights:
 * it hands made-up grid cells to UncrossShins and looks at whether the ankles change places.
 */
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

        // In a mirror a left limb looks like a right one, so the sides are swapped back before
        // comparing. The positions are already in coordinates of the unmirrored picture. The limit
        // is 4 pixels instead of 0.2, as the network is not exactly symmetrical.
        var inMirror = LinkModel.WithSidesSwapped(network.Detect(picture, crop.Mirrored));
        Assert.All(Expected, (expected, i) => Assert.InRange(Vector2.Distance(expected, inMirror[i].Position), 0, 4));
    }

    [Theory]
    [InlineData(20, 50, 30, 51, true)]   // Both feet stand on the ground.
    [InlineData(30, 50, 20, 51, false)]
    [InlineData(20, 40, 30, 51, false)]   // One leg lies on the other.
    public void Shins_of_knees_that_are_together_cross_only_if_a_foot_hangs(int leftX, int leftY, int rightX, int rightY, bool swaps)
    {
        var cells = new int[LinkModel.BodyKeyPoints];
        var scores = new float[cells.Length];
        // The left hip is at column 36 and the right one at 28, with the knees almost together at
        // 26 and 25. In the first case the left ankle is at 20 and the right at 30, the reverse of
        // the hips, and they are one row apart, so they swap. In the second their order already
        // fits the hips. In the third they are 11 rows apart and stay.
        var (left, right) = (Cell(leftX, leftY), Cell(rightX, rightY));
        (cells[LinkModel.Hip], cells[LinkModel.Hip + 1]) = (Cell(36, 25), Cell(28, 25));
        (cells[LinkModel.Knee], cells[LinkModel.Knee + 1]) = (Cell(26, 34), Cell(25, 34));
        (cells[LinkModel.Ankle], cells[LinkModel.Ankle + 1]) = (left, right);
        BodyNetwork.UncrossShins(cells, scores);
        Assert.Equal(swaps ? (right, left) : (left, right), (cells[LinkModel.Ankle], cells[LinkModel.Ankle + 1]));

        // Cells are numbered row by row, so a step down adds GridSide.
        static int Cell(int x, int y) => y * BodyNetwork.GridSide + x;
    }

    /// <summary>
    /// The compiler fills in the path of this source file, so the picture is read from the source
    /// folder and not from the build output.
    /// </summary>
    static string BesideThisFile(string name, [CallerFilePath] string thisFile = "") =>
        Path.Combine(Path.GetDirectoryName(thisFile)!, name);
}
