using System.Diagnostics;
using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <summary>A published program that runs in a process of its own and is measured from outside.</summary>
sealed class PublishedProgram : IDisposable
{
    const double MB = 1 << 20;

    static readonly string root = Path.GetFullPath("../../../..", Paths.Program);

    readonly Process process;

    PublishedProgram(string assembly, string firstAnswer, params string[] arguments)
    {
        process = Process.Start(new ProcessStartInfo("dotnet", [Path.Combine(root, assembly), .. arguments])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        })!;
        Send("""{"stats":true}""");
        string? line;
        do line = process.StandardOutput.ReadLine() ?? throw new InvalidOperationException($"{assembly} ended without a picture");
        while (!line.StartsWith(firstAnswer));
    }

    public double MemoryMb
    {
        get
        {
            process.Refresh();
            return process.WorkingSet64 / MB;
        }
    }

    /// <summary>Starts the least that can show a picture, and returns after that.</summary>
    public static PublishedProgram BareWindow() => new("benchmarks/bare/bin/program/bare.dll", "shown");

    /// <summary>Starts the program offscreen with an empty scene, and returns once the scene and the interface have been drawn.</summary>
    public static PublishedProgram Tovix() =>
        new("src/app/bin/program/tovix.dll", "{\"stats\"", "--offscreen", "--script", "--data", Path.Combine(Paths.Data, "program"));

    public void Send(string scriptLine) => process.StandardInput.WriteLine(scriptLine);

    /// <summary>Lets the program end by itself, because it saves its start-up profile then.</summary>
    public void Dispose()
    {
        process.StandardInput.Close();
        process.WaitForExit();
        process.Dispose();
    }
}
