/*
 * Runs a fixed list of edits on 2,000 chairs for five rounds, and prints the median time of each
 * edit. After each edit its IsDone check reads the scene or the selection, so an edit that failed
 * or came a frame late stops the benchmark instead of counting as a fast one.
 */
using System.Diagnostics;
using Tovix.Platform;
using Tovix3;
using static Tovix.Benchmarks.BenchHost;

namespace Tovix.Benchmarks;

/// <summary>Edits 2,000 props together. Each edit includes the frame that shows it.</summary>
static class ManyProps
{
    public const string Title = "Milliseconds to edit 2,000 props together";
    const int Props = 2000;
    const int Rounds = 5;
    const double GoalMs = 300;

    /// <summary>
    /// The order matters, because each edit starts from the state that the one before it left. The
    /// number of props goes from 2,000 to 4,000 by copying, back by the deletion, and through both
    /// again by the two undo steps, so that the next round starts with 2,000 at height 0.
    /// </summary>
    static readonly (string Name, Action Run, Func<bool> IsDone)[] edits =
    [
        ("select all", static () => Send(Method.SelectAllObj), static () => Selected >= Props),
        ("move", static () => Send(Method.EditChannelBoxNode, new EditChannelBoxNode
        {
            OperType = EditChannelBoxNode.Types.OperType.SetCurValue,
            CAxis = ChannelAxis.MoveY,
            OptValue = 1,
        }), static () => AreAllAt(1)),
        ("undo the move", Undo, static () => AreAllAt(0)),
        ("deselect", static () => Send(Method.UnSelectObject, new UnSelectObject { Object = -1 }), static () => Selected == 0),
        ("select all again", static () => Send(Method.SelectAllObj), static () => Selected >= Props),
        ("copy", static () => Send(Method.CopyObject, new CopyObject { OperType = CopyObject.Types.OperType.CopySelf }),
            static () => Count == 2 * Props),
        ("delete the copies", static () => Send(Method.DelObject), static () => Count == Props),
        ("undo the deletion", Undo, static () => Count == 2 * Props),
        ("undo the copying", Undo, static () => Count == Props),
    ];

    static int Selected => ObjSelectCom.Get.Selected.Count;
    static int Count => SceneObject.All<ArchiveProp>().Count();
    /// <summary>
    /// The tolerance absorbs rounding in the height. An empty scene would pass too.
    /// </summary>
    static bool AreAllAt(float height) => SceneObject.All<ArchiveProp>().All(prop => Math.Abs(prop.Transform.Position.Y - height) < 0.001f);

    public static void Print()
    {
        BenchScenes.Props("chair", Props);
        var timesMs = Array.ConvertAll(edits, static _ => new List<double>());
        for (var round = 0; round < Rounds; round++)
            foreach (var (index, edit) in edits.Index())
            {
                var start = Stopwatch.GetTimestamp();
                edit.Run();
                // The clock is read before IsDone, which walks through thousands of objects and
                // must not count.
                timesMs[index].Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
                if (!edit.IsDone()) throw new InvalidOperationException($"\"{edit.Name}\" is not done after its frame");
                // These frames are not timed, so work that an edit leaves for later frames is not
                // charged to the next edit.
                for (var i = 0; i < 60; i++) Frame();
            }
        Limits.PrintTitle(Title);
        // Index 2 of five sorted times is the median. The first round counts as well, as there is
        // no warm-up.
        foreach (var (edit, times) in edits.Zip(timesMs)) Limits.PrintRow(edit.Name, times.Order().ElementAt(Rounds / 2), GoalMs);
    }

    static void Undo() => Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Last });
}
