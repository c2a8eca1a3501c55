using System.Diagnostics;
using System.Runtime.InteropServices;
using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <summary>A published program that runs in a process of its own and is measured from outside.</summary>
sealed class PublishedProgram : IDisposable
{
    const double MB = 1 << 20;
    const int Terminate = 15;

    static readonly string root = Path.GetFullPath("../../../..", Paths.Program);

    readonly Process process;
    readonly bool readsLines;

    [DllImport("libc")] static extern int kill(int process, int signal);

    PublishedProgram(string assembly, VirtualDisplay? display, bool readsLines, bool isTuned, params string[] arguments)
    {
        this.readsLines = readsLines;
        var start = new ProcessStartInfo("dotnet", [Path.Combine(root, assembly), .. arguments])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        };
        if (display != null) start.Environment["DISPLAY"] = display.Name;
        if (!isTuned) start.Environment.Remove("GLIBC_TUNABLES");
        process = Process.Start(start)!;
    }

    public double MemoryMb
    {
        get
        {
            process.Refresh();
            return process.WorkingSet64 / MB;
        }
    }

    /// <summary>
    /// Starts the least that can show a picture, and returns after that. It starts without the allocator settings of .ci/prepare, which
    /// belong to the program that is compared with it.
    /// </summary>
    /// <param name="display">Null for a window offscreen.</param>
    public static PublishedProgram BareWindow(VirtualDisplay? display)
    {
        string[] arguments = display == null ? ["--offscreen"] : [];
        var program = new PublishedProgram("benchmarks/bare/bin/program/bare.dll", display, readsLines: true, isTuned: false, arguments);
        program.WaitFor("shown");
        return program;
    }

    /// <summary>Starts the program as a user does.</summary>
    public static PublishedProgram TovixWindow(VirtualDisplay display) =>
        new("src/app/bin/program/tovix.dll", display, readsLines: false, isTuned: true, "--data", Path.Combine(Paths.Data, "window"));

    /// <summary>Starts the program offscreen with an empty scene, and returns once the scene and the interface have been drawn.</summary>
    public static PublishedProgram TovixScript()
    {
        var program = new PublishedProgram("src/app/bin/program/tovix.dll", null, readsLines: true, isTuned: true,
            "--offscreen", "--script", "--data", Path.Combine(Paths.Data, "program"));
        program.Send("""{"stats":true}""");
        program.WaitFor("{\"stats\"");
        return program;
    }

    public void Send(string scriptLine) => process.StandardInput.WriteLine(scriptLine);

    /// <summary>Returns the next line of output that begins so.</summary>
    public string WaitFor(string beginning)
    {
        while (process.StandardOutput.ReadLine() is { } line)
            if (line.StartsWith(beginning)) return line;
        throw new InvalidOperationException($"{process.StartInfo.ArgumentList[0]} ended before it answered {beginning}");
    }

    /// <summary>Lets the program end by itself, because it saves its start-up profile then.</summary>
    public void Dispose()
    {
        if (!readsLines) _ = kill(process.Id, Terminate);
        process.StandardInput.Close();
        process.WaitForExit();
        process.Dispose();
    }
}
