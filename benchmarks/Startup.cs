namespace Tovix.Benchmarks;

/// <summary>Starts the published program and a bare window of the same libraries, and waits for the first picture of each.</summary>
static class Startup
{
    static PublishedProgram? running;

    public static Case[] Cases() =>
    [
        new("bare window", static () => running = PublishedProgram.BareWindow(), End),
        new("the program", static () => running = PublishedProgram.Tovix(), End, Goal: 2),
    ];

    public static void End()
    {
        running?.Dispose();
        running = null;
    }
}
