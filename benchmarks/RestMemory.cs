/*
 * Compares the memory of two programs at rest: a bare window gives the floor, and the program with
 * one figure may use a fixed amount more. Print takes the median for each, and each sample comes
 * from a newly started process that is disposed before the next one starts.
 */
namespace Tovix.Benchmarks;

/// <summary>Measures the resident memory of the published program while it shows one figure and nothing happens.</summary>
static class RestMemory
{
    public const string Title = "Memory at rest with one figure, 1280 x 800";
    const int Runs = 3;
    const int RestMs = 6000;   // until the program has drawn its still picture and tidied up
    const double GoalAboveBareWindowMb = 155;

    const string AddFigure =
        """{"main":"AddActor","details":{"@type":"type.googleapis.com/tovix3.AddActor","id":"mira","path":"ch/movable/mira"}}""";

    public static void Print()
    {
        Limits.PrintTitle(Title);
        var bareMb = Median(static () => PublishedProgram.BareWindow(display: null));
        Limits.PrintRow("MB of a bare window", bareMb);
        Limits.PrintRow("MB of the program", Median(WithFigure), bareMb + GoalAboveBareWindowMb);
    }

    static PublishedProgram WithFigure()
    {
        var program = PublishedProgram.TovixScript();
        program.Send(AddFigure);
        program.Send("""{"frames":5}""");
        program.Send("""{"tree":"scene"}""");
        // Without this check, a scene that failed to load the figure would give a low reading and
        // seem to meet the goal.
        if (!program.WaitFor("{\"tree\"").Contains("mira")) throw new InvalidOperationException("the scene has no figure");
        return program;
    }

    static double Median(Func<PublishedProgram> start)
    {
        var values = new double[Runs];
        foreach (ref var value in values.AsSpan())
        {
            using var program = start();
            Thread.Sleep(RestMs);
            value = program.MemoryMb;
        }
        // Three sorted samples give index 1, the middle one.
        return values.Order().ElementAt(Runs / 2);
    }
}
