using System.Diagnostics;
using Tovix.Platform;
using Tovix3;
using static Tovix.Benchmarks.BenchHost;

namespace Tovix.Benchmarks;

/// <summary>
/// Measures what undo adds to an edit in a large scene: the time to find what has changed, and the memory that stays in use.
/// </summary>
static class UndoSteps
{
    public const string Title = "Recording an undo step, in a scene of 500 objects";
    const int Figures = 10;
    const int Steps = 40;   // fewer than the history holds
    const double FrameMs = 16;
    const int StepBytes = 4000;

    public static void Print()
    {
        BenchScenes.ChairsAndFigures(500 - Figures, Figures);
        LayerCom.Get.mainCamera.Enabled = false;   // drawing costs the same with and without the edit
        var moved = SceneObject.All<ArchiveProp>().ElementAt(100);
        Send(Method.SelectObject, new SelectObject { Object = moved.index });
        for (var i = 0; i < 30; i++) Frame();
        var restMs = MedianMs(static _ => Frame());
        MedianMs(Move);   // the first steps compile the code
        Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Clear });
        Move(0);
        var bytesBefore = GC.GetTotalMemory(forceFullCollection: true);
        var editMs = MedianMs(Move);
        var bytes = (GC.GetTotalMemory(forceFullCollection: true) - bytesBefore) / Steps;
        LayerCom.Get.mainCamera.Enabled = true;
        Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Last });
        if (moved.Transform.Position.Y != HeightAt(Steps - 2)) throw new InvalidOperationException("an edit must be an undo step");
        Limits.PrintTitle(Title);
        Limits.PrintRow("milliseconds", editMs - restMs, FrameMs);
        Limits.PrintRow("bytes kept", bytes, StepBytes);
    }

    static void Move(int step) => Send(Method.EditChannelBoxNode, new EditChannelBoxNode
    {
        OperType = EditChannelBoxNode.Types.OperType.SetCurValue,
        CAxis = ChannelAxis.MoveY,
        OptValue = HeightAt(step),
    });

    static int HeightAt(int step) => step % 2 + 1;

    static double MedianMs(Action<int> run)
    {
        var times = new List<double>();
        for (var i = 0; i < Steps; i++)
        {
            var start = Stopwatch.GetTimestamp();
            run(i);
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        return times.Order().ElementAt(Steps / 2);
    }
}
