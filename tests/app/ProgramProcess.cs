using System.Diagnostics;
using System.Text;
using System.Text.Json.Nodes;
using Tovix.Platform;

namespace Tovix.App.Tests;

/// <summary>The program in a process and a data folder of its own, without a window, driven by lines as by a host.</summary>
sealed class ProgramProcess : IDisposable
{
    static readonly TimeSpan patience = TimeSpan.FromMinutes(2);

    // The copy of the program next to the tests has no dependency file of its own, and needs one to find its native libraries.
    static readonly string[] command =
    [
        "dotnet", "exec", "--depsfile", Path.Combine(Paths.Program, "Tovix.App.Tests.deps.json"), Path.Combine(Paths.Program, "tovix.dll"),
    ];

    readonly StringBuilder log = new();
    int lineNumber;

    public ProgramProcess(params string[] options)
    {
        string[] all = [.. command, "--offscreen", "--size", "200x200", "--data", Data, .. options];
        Process = Process.Start(new ProcessStartInfo(all[0], all[1..])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            // Where unsaved work goes if the data folder is full. There is no such folder, so that a test can leave nothing behind.
            Environment = { ["HOME"] = Path.Combine(Data, "none"), ["TMPDIR"] = Path.Combine(Data, "none") },
        })!;
        Process.ErrorDataReceived += (_, line) => log.AppendLine(line.Data);
        Process.BeginErrorReadLine();
    }

    /// <summary>For a shell script that starts the program as ./run does.</summary>
    public static string ShellCommand => string.Join(' ', command.Select(static word => $"'{word}'"));

    public Process Process { get; }
    public string Data { get; } = Directory.CreateTempSubdirectory("tovix-program-").FullName;

    /// <summary>What has been logged. Complete once the program has ended.</summary>
    public string Log => log.ToString();

    /// <summary>Returns the line's number, which errors refer to.</summary>
    public int Send(string line)
    {
        Process.StandardInput.WriteLine(line);
        return ++lineNumber;
    }

    /// <summary>Returns the next answer, or null at the end of the program.</summary>
    public async Task<JsonNode?> Read() =>
        await Process.StandardOutput.ReadLineAsync().WaitAsync(patience) is { } line ? JsonNode.Parse(line) : null;

    /// <summary>Returns all answers up to the first that fits. If none does, the last one is null.</summary>
    public async Task<List<JsonNode?>> ReadUntil(Predicate<JsonNode> fits)
    {
        var answers = new List<JsonNode?>();
        do answers.Add(await Read());
        while (answers[^1] is { } answer && !fits(answer));
        return answers;
    }

    public Task<List<JsonNode?>> ReadUntil(string method) => ReadUntil(answer => (string?)answer["main"] == method);

    public async Task<int> WaitForExit()
    {
        await Process.WaitForExitAsync().WaitAsync(patience);
        return Process.ExitCode;
    }

    public void Dispose()
    {
        Process.Kill();
        Process.WaitForExit();
        Process.Dispose();
        Directory.Delete(Data, recursive: true);
    }
}
