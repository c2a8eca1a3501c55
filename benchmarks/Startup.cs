namespace Tovix.Benchmarks;

/// <summary>
/// Starts the published program and a bare window of the same libraries, and waits until each shows its first picture: the program's is
/// that of a new scene, with its figure.
/// </summary>
static class Startup
{
    static VirtualDisplay? display;
    static PublishedProgram? running;

    public static Case[] Cases()
    {
        display = new();
        return
        [
            new("bare window", static () => running = PublishedProgram.BareWindow(display), EndProgram),
            new("the program, until its figure stands", ShowFigure, EndProgram, Goal: 2),
        ];
    }

    static void ShowFigure()
    {
        running = PublishedProgram.TovixWindow(display!);
        display!.WaitForFigure();
    }

    public static void End()
    {
        EndProgram();
        display?.Dispose();
        display = null;
    }

    static void EndProgram()
    {
        running?.Dispose();
        running = null;
    }
}
