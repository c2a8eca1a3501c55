using System.Diagnostics;
using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <summary>Starts the published program and a bare window of the same libraries, and waits for the first picture of each.</summary>
static class Startup
{
    static readonly string root = Path.GetFullPath("../../../..", Paths.Program);
    static Process? running;

    public static Case[] Cases() =>
    [
        new("bare window", static () => Start("benchmarks/bare/bin/program/bare.dll", [], "shown"), WaitForExit),
        // The script's first line is answered once the scene and the interface have been drawn.
        new("the program", static () => Start("src/app/bin/program/tovix.dll",
            ["--offscreen", "--script", "--data", Path.Combine(Paths.Data, "start")], "{\"stats\""), WaitForExit, Goal: 3),
    ];

    static void Start(string assembly, string[] arguments, string awaitedLine)
    {
        running = Process.Start(new ProcessStartInfo("dotnet", [Path.Combine(root, assembly), .. arguments])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        })!;
        running.StandardInput.WriteLine("""{"stats":true}""");
        running.StandardInput.Close();
        string? line;
        do line = running.StandardOutput.ReadLine() ?? throw new InvalidOperationException($"{assembly} ended without a picture");
        while (!line.StartsWith(awaitedLine));
    }

    // Not killed, because the program saves its start-up profile when it ends.
    public static void WaitForExit()
    {
        running?.WaitForExit();
        running?.Dispose();
        running = null;
    }
}
