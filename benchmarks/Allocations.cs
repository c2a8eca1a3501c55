using System.Numerics;
using Tovix.Platform;
using Tovix3;
using static Tovix.Benchmarks.BenchHost;
using static Tovix3.Command.Types;

namespace Tovix.Benchmarks;

/// <summary>Counts the managed memory that frames allocate, with one of twenty figures selected.</summary>
static class Allocations
{
    public const string Title = "Bytes allocated per frame, with one of 20 figures selected";
    const int Frames = 60;

    public static void Print()
    {
        BenchScenes.Figures(20);
        Send(Method.SelectObject, new SelectObject { Object = SceneObject.All<ArchiveActor>().ElementAt(2).index });
        for (var i = 0; i < 20; i++) Loop.Step(0.1);   // until the selection's flash has ended
        Console.WriteLine($"\n{Title}\n  {"",-44}{"bytes",10}{"goal",8}");
        Swing.BeginOrbit();
        PrintRow("orbiting", static _ => Swing.Step());
        Swing.End();
        PrintRow("hovering", Hover);
        PrintRow("at rest", static _ => Frame());
    }

    static void Hover(int frame)
    {
        Input.Send(new() { Kind = InputKind.Move, Position = Screen.Size / 2 + new Vector2(frame - Frames / 2) * 4 });
        Frame();
    }

    static void PrintRow(string name, Action<int> frame)
    {
        for (var i = 0; i < Frames; i++) frame(i);   // buffers grow to their final size
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < Frames; i++) frame(i);
        var bytes = (GC.GetAllocatedBytesForCurrentThread() - before) / (double)Frames;
        Console.WriteLine($"  {name,-44}{bytes,10:F0}{0,8}{(bytes > 0 ? "  missed" : "")}");
    }
}
