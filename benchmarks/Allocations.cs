using System.Numerics;
using Tovix.Platform;
using static Tovix.Benchmarks.BenchHost;

namespace Tovix.Benchmarks;

/// <summary>Counts the managed memory that frames allocate, with one of twenty figures selected.</summary>
static class Allocations
{
    public const string Title = "Bytes allocated per frame, with one of 20 figures selected";
    const int Frames = 60;
    const int CommandBytes = 350;   // the host gets a command for each step of the drag

    public static void Print()
    {
        BenchScenes.FiguresWithSelection(20);
        Limits.PrintTitle(Title);
        Swing.BeginOrbit();
        PrintRow("orbiting", static _ => Swing.Step());
        Swing.End();
        PrintRow("hovering", Hover);
        PrintRow("at rest", static _ => Frame());
        Swing.BeginHand();
        PrintRow("dragging a hand", static _ => Swing.Step(), goal: CommandBytes);
        Swing.End();
    }

    static void Hover(int frame)
    {
        Input.Send(new() { Kind = InputKind.Move, Position = Screen.Size / 2 + new Vector2(frame - Frames / 2) * 4 });
        Frame();
    }

    static void PrintRow(string name, Action<int> frame, int goal = 0)
    {
        for (var i = 0; i < Frames; i++) frame(i);   // buffers grow to their final size
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < Frames; i++) frame(i);
        Limits.PrintRow(name, (GC.GetAllocatedBytesForCurrentThread() - before) / (double)Frames, goal);
    }
}
