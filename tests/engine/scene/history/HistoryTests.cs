using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class HistoryTests
{
    sealed class State(object subject, string name, List<string> shown) : IOperCommit
    {
        public object Subject => subject;
        public void Undo() => shown.Add(name);
    }

    // Each line: what is done to a history of three places, and which states are shown by it. "a1" is state 1 of a.
    [Theory]
    [InlineData("a0 < >", "")]
    [InlineData("a0 a1 a2 < <", "a1 a0")]
    [InlineData("a0 a1 < > >", "a0 a1")]
    [InlineData("a0 a1 a2 < < a3 > <", "a1 a0 a0")]
    [InlineData("a0 a1 a2 a3 a4 < < <", "a3 a2")]
    [InlineData("a0 a1 a2 a3 a4 < < a5 < <", "a3 a2 a2")]
    [InlineData("a0 b0 b1 < <", "b0")]
    [InlineData("a0 a1 b0 < > >", "a0 a1")]   // b has only come into the scene
    public void Steps_go_back_and_forth_as_far_as_the_history_reaches(string steps, string shown)
    {
        var (history, seen) = (new OperStackBase(3), new List<string>());
        foreach (var step in steps.Split(' '))
            switch (step)
            {
                case "<": history.Undo(); break;
                case ">": history.Redo(); break;
                default: history.AddCommit(new State(step[0], step, seen)); break;
            }
        Assert.Equal(shown, string.Join(' ', seen));
    }
}
