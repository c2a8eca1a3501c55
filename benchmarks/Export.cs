using System.Diagnostics;
using Tovix.Platform;
using Tovix3;
using static Tovix.Benchmarks.BenchHost;
using static Tovix3.Command.Types;

namespace Tovix.Benchmarks;

/// <summary>Exports a large picture of one figure: the time until the file is written, and the memory that stays in use.</summary>
static class Export
{
    public const string Title = "Exporting a picture of 3840 x 2160";
    const int Runs = 5;
    const double GoalMs = 1500;
    const double GoalMb = 10;

    public static void Print()
    {
        BenchScenes.Figures(1);
        Run();   // loads what later exports reuse
        var bytesBefore = Environment.WorkingSet;
        var timesMs = new List<double>();
        for (var i = 0; i < Runs; i++)
        {
            var start = Stopwatch.GetTimestamp();
            Run();
            timesMs.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        Limits.PrintTitle(Title);
        Limits.PrintRow("milliseconds", timesMs.Order().ElementAt(Runs / 2), GoalMs);
        Limits.PrintRow("MB kept", (Environment.WorkingSet - bytesBefore) / (double)(1 << 20), GoalMb);
    }

    static void Run() => Send(Method.CapturePainting, new CapturePainting
    {
        ShotType = CapturePainting.Types.ShotType.Shotcut,
        RenderSize = new() { Width = 3840, Height = 2160 },
        Path = Path.Combine(Paths.Data, "export.png"),
    }, reply: Method.UpdateGrid3D);
}
