using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class HistoryTests
{
    sealed class FakeCommit(object subject, string name, List<string> restored) : IOperCommit
    {
        public object Subject => subject;
        public void Undo() => restored.Add(name);
    }

    // Each case lists the operations on a history with three slots, then the states that they restore. "a1" records state 1 of subject a,
    // "<" is undo and ">" is redo.
    [Theory]
    [InlineData("a0 < >", "")]
    [InlineData("a0 a1 a2 < <", "a1 a0")]
    [InlineData("a0 a1 < > >", "a0 a1")]
    [InlineData("a0 a1 a2 < < a3 > <", "a1 a0 a0")]
    [InlineData("a0 a1 a2 a3 a4 < < <", "a3 a2")]
    [InlineData("a0 a1 a2 a3 a4 < < a5 < <", "a3 a2 a2")]
    [InlineData("a0 b0 b1 < <", "b0")]
    [InlineData("a0 a1 b0 < > >", "a0 a1")]   // b has only its initial record
    public void Undo_and_redo_step_through_the_records_that_are_still_held(string steps, string expected)
    {
        var history = new OperStackBase(3);
        var restored = new List<string>();
        foreach (var step in steps.Split(' '))
            switch (step)
            {
                case "<": history.Undo(); break;
                case ">": history.Redo(); break;
                default: history.AddCommit(new FakeCommit(step[0], step, restored)); break;
            }
        Assert.Equal(expected, string.Join(' ', restored));
    }
}
