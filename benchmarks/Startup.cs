using System.Diagnostics;
using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <summary>Starts the published program and a bare window of the same libraries, and waits for the first picture of each.</summary>
static class Startup
{
    static readonly string root = Path.GetFullPath("../../../..", Paths.Program);

    public static Case[] Cases() =>
    [
        new("bare window", static () => Start("benchmarks/bare/bin/program/bare.dll", [], "shown")),
        // The script's first line is answered once the scene and the interface have been drawn.
        new("the program", static () => Start("src/app/bin/program/tovix.dll",
            ["--offscreen", "--script", "--data", Path.Combine(Paths.Data, "start")], "{\"stats\""), Goal: 3),
    ];

    static void Start(string assembly, string[] arguments, string awaitedLine)
    {
        using var program = Process.Start(new ProcessStartInfo("dotnet", [Path.Combine(root, assembly), .. arguments])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        })!;
        program.StandardInput.WriteLine("""{"stats":true}""");
        string? line;
        do line = program.StandardOutput.ReadLine() ?? throw new InvalidOperationException($"{assembly} ended without a picture");
        while (!line.StartsWith(awaitedLine));
        program.Kill();
    }
}
