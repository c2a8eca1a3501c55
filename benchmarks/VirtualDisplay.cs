using System.ComponentModel;
using System.Diagnostics;
using System.IO.MemoryMappedFiles;
using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <summary>A display without a screen, for programs that open a window. Its pixels can be read without asking anybody.</summary>
sealed class VirtualDisplay : IDisposable
{
    const int Width = 1280;
    const int Height = 800;
    const int HeaderBytes = 160 + 256 * 12;   // of an xwd file, with its colour table
    const int TimeoutMs = 60_000;

    readonly Process server;
    readonly MemoryMappedFile file;
    readonly MemoryMappedViewAccessor pixels;

    public VirtualDisplay()
    {
        var folder = Directory.CreateDirectory(Path.Combine(Paths.Data, "display")).FullName;
        var start = new ProcessStartInfo("Xvfb", ["-displayfd", "1", "-screen", "0", $"{Width}x{Height}x24", "-fbdir", folder])
        {
            RedirectStandardOutput = true,
        };
        try { server = Process.Start(start)!; }
        catch (Win32Exception) { throw new InvalidOperationException("measuring the start in a window needs Xvfb"); }
        Name = ":" + server.StandardOutput.ReadLine();
        file = MemoryMappedFile.CreateFromFile(Path.Combine(folder, "Xvfb_screen0"));
        pixels = file.CreateViewAccessor();
    }

    public string Name { get; }

    /// <summary>Waits until the figure of a new scene stands in the window, whose red shirt and bare leg are warmer than any sky.</summary>
    public void WaitForFigure()
    {
        var end = Environment.TickCount64 + TimeoutMs;
        while (!IsWarm(650, 350) || !IsWarm(655, 560))
        {
            if (Environment.TickCount64 > end) throw new TimeoutException("no figure stands in the window");
            Thread.Sleep(1);
        }
    }

    bool IsWarm(int x, int y)
    {
        const int MinDifference = 40;
        var color = pixels.ReadUInt32(HeaderBytes + (y * Width + x) * 4);
        return (color >> 16 & 255) > (color & 255) + MinDifference;
    }

    public void Dispose()
    {
        pixels.Dispose();
        file.Dispose();
        server.Kill();
        server.WaitForExit();
        server.Dispose();
    }
}
