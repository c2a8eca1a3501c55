using Tovix3;

namespace Tovix.App.Tests;

/// <summary>
/// The same lines from code, without a process around them. Open the window before, offscreen, and stay on its thread.
/// The engine starts once in a process, so there is one host.
/// </summary>
static class TestHost
{
    static readonly List<string> answers = [];
    static readonly Script script = new(answers.Add);
    static Session? session;

    /// <summary>Does the lines and returns what was answered meanwhile, in order.</summary>
    public static string[] Do(params ReadOnlySpan<string> lines)
    {
        if (session == null) Engine.Start(session = new Session(new LocalHost(), script));
        foreach (var line in lines) script.Add(line);
        do session.Frame();
        while (!script.Idle);
        var heard = answers.ToArray();
        answers.Clear();
        return heard;
    }
}
