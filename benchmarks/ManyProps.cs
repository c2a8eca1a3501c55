using System.Diagnostics;
using Tovix3;
using static Tovix.Benchmarks.BenchHost;
using static Tovix3.Command.Types;

namespace Tovix.Benchmarks;

/// <summary>Edits 2,000 props together. Each edit includes the frame that shows it.</summary>
static class ManyProps
{
    public const string Title = "Milliseconds to edit 2,000 props together";
    const int Props = 2000;
    const int Rounds = 5;
    const double GoalMs = 300;

    static readonly (string Name, Action Run)[] edits =
    [
        ("select all", static () => Send(Method.SelectAllObj)),
        ("move", static () => Send(Method.EditChannelBoxNode, new EditChannelBoxNode
        {
            OperType = EditChannelBoxNode.Types.OperType.SetCurValue,
            CAxis = ChannelAxis.MoveY,
            OptValue = 1,
        })),
        ("undo the move", Undo),
        ("deselect", static () => Send(Method.UnSelectObject, new UnSelectObject { Object = -1 })),
        ("select all again", static () => Send(Method.SelectAllObj)),
        ("copy", static () => Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopySelf })),
        ("delete the copies", static () => Send(Method.DelObject)),
        ("undo the deletion", Undo),
        ("undo the copying", Undo),
    ];

    public static void Print()
    {
        BenchScenes.Props("chair", Props);
        var timesMs = Array.ConvertAll(edits, static _ => new List<double>());
        for (var round = 0; round < Rounds; round++)
            foreach (var (index, edit) in edits.Index())
            {
                var start = Stopwatch.GetTimestamp();
                edit.Run();
                timesMs[index].Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
                for (var i = 0; i < 60; i++) Frame();
            }
        Limits.PrintTitle(Title);
        foreach (var (edit, times) in edits.Zip(timesMs)) Limits.PrintRow(edit.Name, times.Order().ElementAt(Rounds / 2), GoalMs);
    }

    static void Undo() => Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Last });
}
