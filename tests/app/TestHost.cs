using Tovix3;
using Tovix3.Native;

namespace Tovix.App.Tests;

/// <summary>
/// Runs script lines in-process. Call it inside <c>Stage.Run</c>. There is only one host, because the engine starts only once
/// per process.
/// </summary>
static class TestHost
{
    static readonly List<string> answers = [];
    static readonly Script script = new(answers.Add) { Presses = Sender.Person };
    static bool hasStarted;

    public static LocalHost Host { get; } = new(Options.Read(["--script"]).Options, script);

    /// <summary>Who presses the keys and buttons that the lines name.</summary>
    public static Sender Presses { set => script.Presses = value; }

    /// <summary>Executes the lines and returns the replies printed meanwhile, in order.</summary>
    public static string[] Do(params ReadOnlySpan<string> lines)
    {
        if (!hasStarted) Engine.Start(Host);
        hasStarted = true;
        foreach (var line in lines) script.Add(line);
        do Host.Frame();
        while (!script.IsDrained);
        var received = answers.ToArray();
        answers.Clear();
        return received;
    }
}
