/*
 * Tests the use of a hand model that the user supplies, with small ONNX graphs built here instead
 * of a real one. One test paints a red and a blue dot and expects the left hand at the red one and
 * the right hand at the blue. The other installs unsuitable files and then a fitting one, and
 * looks at the messages and at what stays installed.
 */
using System.Numerics;
using RuruzAdi;
using RuruzAdi.Vision;
using Tovix.Platform;
using Xunit;

namespace Tovix.Tests;

public sealed class HandModelTests : IDisposable
{
    /// <summary>
    /// An installed model would still be there for other tests. The check avoids deleting a folder
    /// that may not exist.
    /// </summary>
    public void Dispose()
    {
        if (HandModelFile.IsInstalled) Directory.Delete(Path.Combine(Paths.Data, "mocap"), recursive: true);
    }

    [Fact]
    public void The_hands_are_read_with_the_right_sides_axes_and_colours()
    {
        var red = new Vector2(430, 150);
        var blue = new Vector2(260, 310);
        var picture = new Pixels(640, 480);
        for (var y = 0; y < picture.Height; y++)
            for (var x = 0; x < picture.Width; x++)
            {
                // Positions count upwards while rows count downwards, so the red dot at height 150
                // is painted around row 480 - 150 = 330. Swapped or flipped axes would miss it.
                var position = new Vector2(x + 0.5f, picture.Height - y - 0.5f);
                picture[x, y] = new(1 - Vector2.Distance(position, red) / 20, 0, 1 - Vector2.Distance(position, blue) / 20, 1);
            }

        using var network = new HandNetwork(DotFinder());
        var points = network.Detect(picture, [new(new(250, 100), 1), default, new(new(420, 400), 1)]);
        Assert.Equal(2 * Detection.HandPoints, points.Length);
        // The points of the left hand come first, followed by those of the right hand.
        Assert.All(points, (point, i) => Assert.InRange(Vector2.Distance(point.Position, i < Detection.HandPoints ? red : blue), 0, 2));
    }

    [Fact]
    public void A_model_of_another_form_is_refused_with_the_reason_and_a_fitting_one_is_kept()
    {
        var channelsLast = new OnnxGraph(1, 192, 192, 3);
        (byte[] Model, string Reason)[] refused =
        [
            ([], "文件无法读取"),
            ([1, 2, 3], "不是可以运行的 ONNX 模型"),
            (DotFinder(points: 17), "[1, 17, 192] [1, 17, 256]"),
            (channelsLast.ToModel(channelsLast.Node("Relu", [OnnxGraph.Input])), "[1, 192, 192, 3]"),
        ];
        foreach (var (model, reason) in refused) Assert.Contains(reason, Install(model));
        Assert.False(HandModelFile.IsInstalled);

        Assert.Null(Install(DotFinder()));
        // A refused file must not displace the model that was installed before it. Since Install
        // deletes the chosen file, the model loaded below has to come from a copy.
        Assert.NotNull(Install([1, 2, 3]));
        using var kept = HandModelFile.Load(out _);
        Assert.NotNull(kept);
    }

    static string? Install(byte[] model)
    {
        var path = Path.Combine(Paths.Data, "chosen.onnx");
        File.WriteAllBytes(path, model);
        var error = HandModelFile.Install(path);
        File.Delete(path);
        return error;
    }

    /// <summary>A stand-in for the user's model. It sees the left hand at the reddest pixel and the right hand at the bluest.</summary>
    static byte[] DotFinder(int points = 133)
    {
        var graph = new OnnxGraph(1, 3, 256, 192);
        var filter = new float[points * 3];
        // Each point copies one colour channel as its map: 0 to 90 take green, the 21 points from
        // 91 to 111 red, and the 21 from 112 to 132 blue.
        for (var i = 0; i < points; i++) filter[i * 3 + i switch { < 91 => 1, < 112 => 0, _ => 2 }] = 1;
        var maps = graph.Node("Conv", [OnnxGraph.Input, graph.Constant(filter, points, 3, 1, 1)]);
        // The maximum over the rows leaves a score for each of the 192 columns, the one over the
        // columns a score for each of the 256 rows. With 17 points these are the shapes in the
        // refusal above.
        return graph.ToModel(MaxAlong(2), MaxAlong(3));

        string MaxAlong(int axis) => graph.Node("ReduceMax", [maps], ("axes", new[] { axis }), ("keepdims", 0));
    }
}
