using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class HistoryTests
{
    sealed class FakeCommit(string name, List<string> restored) : IOperCommit
    {
        public void Undo() => restored.Add(name);
    }

    // Each case lists the operations on a history with three slots, then the states that they restore. "<" is undo and ">" is redo.
    [Theory]
    [InlineData("0 < >", "")]
    [InlineData("0 1 2 < <", "1 0")]
    [InlineData("0 1 < > >", "0 1")]
    [InlineData("0 1 2 < < 3 > <", "1 0 0")]
    [InlineData("0 1 2 3 4 < < <", "3 2")]
    [InlineData("0 1 2 3 4 < < 5 < <", "3 2 2")]
    public void Undo_and_redo_step_through_the_records_that_are_still_held(string steps, string expected)
    {
        var history = new OperStackBase(3);
        var restored = new List<string>();
        foreach (var step in steps.Split(' '))
            switch (step)
            {
                case "<": history.Undo(); break;
                case ">": history.Redo(); break;
                default: history.AddCommit(new FakeCommit(step, restored)); break;
            }
        Assert.Equal(expected, string.Join(' ', restored));
    }
}
