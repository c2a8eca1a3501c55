using System.Diagnostics;
using Tovix.Platform;
using Tovix3;
using static Tovix.Benchmarks.BenchHost;

namespace Tovix.Benchmarks;

/// <summary>Exports a large picture, as Ctrl+E does: the time until the file is written, and the memory that stays in use.</summary>
static class Export
{
    public const string Title = "Exporting a picture of 3840 x 2160";
    const int Width = 3840;
    const int Height = 2160;
    const int Runs = 5;
    const double GoalMb = 10;
    const int MaxDifference = 2;   // of 255, by rounding

    static readonly (string Name, Action Build, double GoalMs)[] scenes =
    [
        ("1 figure", static () => BenchScenes.Figures(1), 1200),
        ("3 figures in a room", static () => BenchScenes.FiguresIn("room", 3), 1500),
    ];

    static string File => Path.Combine(Paths.Data, "export.png");

    public static void Print()
    {
        Screen.Resize(Width / 2, Height / 2);
        Limits.PrintTitle(Title);
        foreach (var (name, build, goalMs) in scenes)
        {
            build();
            // Otherwise it would be the draft of a moving picture.
            Quality.Fixed = null;
            Run();   // loads what later exports reuse
            Limits.PrintRow($"{name}, milliseconds", MedianMs(), goalMs);
            // The runtime has compiled the code again by now, because it ran often, and keeps the 9 MB that it needed for that.
            var bytesBefore = RestingBytes();
            for (var i = 0; i < Runs; i++) Run();
            Limits.PrintRow($"{name}, MB kept", (RestingBytes() - bytesBefore) / (double)(1 << 20), GoalMb);
            CheckFile();
            Quality.Fixed = Quality.Moving;
        }
    }

    static double MedianMs()
    {
        var timesMs = new double[Runs];
        foreach (ref var timeMs in timesMs.AsSpan())
        {
            var start = Stopwatch.GetTimestamp();
            Run();
            timeMs = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
        return timesMs.Order().ElementAt(Runs / 2);
    }

    static void Run() => Send(Method.CapturePainting, new CapturePainting
    {
        ShotType = CapturePainting.Types.ShotType.Shotcut,
        RenderSize = new() { Width = Width, Height = Height },
        IsMask = true,
        Path = File,
    }, reply: Method.UpdateGrid3D);

    static long RestingBytes()
    {
        // What the program does at rest.
        Drawing.ReleaseBuffers();
        CHeap.Trim();
        return Environment.WorkingSet;
    }

    // The view at rest, in the size of the file, shows the same picture.
    static void CheckFile()
    {
        var camera = LayerCom.Get.mainCamera;
        var (target, mask) = (camera.Target, camera.Mask);
        camera.Target = RenderTexture.Take(Width, Height, Format.Byte, "still picture");
        camera.Mask &= ~(SceneLayers.Symbols | 1u << SceneLayers.Grid);
        Quality.Fixed = Quality.Still;
        Drawing.Render(camera);
        var still = camera.Target.Read();
        camera.Target.Release();
        camera.Target = target;
        camera.Mask = mask;
        var exported = Pixels.Decode(System.IO.File.ReadAllBytes(File))!;
        var difference = still.Bytes.Zip(exported.Bytes, static (a, b) => Math.Abs(a - b)).Max();
        if (exported.Width != Width || difference > MaxDifference)
            throw new InvalidOperationException($"the export differs from the still picture by {difference}");
    }
}
