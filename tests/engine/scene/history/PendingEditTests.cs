/*
 * Checks where an edit stands in the history when its result comes later than the request for it.
 * PendingEdit.Begin marks the request and Make runs the action that brings the result, here the
 * command that adds a prop. The tests put undos and redos before, between and after the results,
 * and the outcome must follow the order of the Begin calls. They then read which props are left in
 * the scene, so frames have to pass after Make before they look.
 */
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>Undo and redo of what has been asked for and comes later.</summary>
public sealed class PendingEditTests : FigureTest
{
    /// <summary>
    /// The steps begin when the ball is there and the chair has been asked for. "&lt; &lt; &gt; "
    /// takes back chair and ball and returns the ball alone. "move &lt; " takes back just the move,
    /// which came after the request, and "&lt; move &gt; " has nothing left to redo, so the chair
    /// stays away. The space at the end yields an empty step that does nothing.
    /// </summary>
    [Theory]
    [InlineData("< ", "ball")]
    [InlineData("< > ", "ball,chair")]
    [InlineData("< < ", "")]
    [InlineData("< < > ", "ball")]
    [InlineData("< < > > ", "ball,chair")]
    [InlineData("move < ", "ball,chair")]
    [InlineData("move < < ", "ball")]
    [InlineData("< move > ", "ball")]
    public void Undo_and_redo_count_it_from_the_moment_in_which_it_was_asked_for(string steps, string expected) => Run(() =>
    {
        // The same steps run with the chair coming before them and after them, and both ways must
        // end alike.
        foreach (var isFirstToCome in (bool[])[true, false])
        {
            All<ArchiveProp>().ToList().ForEach(static prop => prop.Delete());
            // Clearing comes after the deletion, so that the second round starts with an empty
            // history in which the deletion is no step either.
            Send(Method.OperHistory, new OperHistory { OperType = OperHistory.Types.OperType.Clear });
            Frames(3);
            var ball = AddProp("pro/ball");
            Frames(3);
            var edit = PendingEdit.Begin();
            if (isFirstToCome) Come();
            foreach (var step in steps.Split(' '))
            {
                if (step == "<") Undo();
                if (step == ">") Redo();
                if (step != "move") continue;
                ball.Transform.Position += System.Numerics.Vector3.UnitX;
                ReportEdit();
            }
            if (!isFirstToCome) Come();
            Assert.Equal(expected, Props);

            void Come()
            {
                edit.Make(static () => Add("chair"));
                Frames(5);
            }
        }
    });

    [Fact]
    public void What_is_asked_for_after_an_undo_replaces_what_could_be_redone() => Run(() =>
    {
        // The first round leaves the ball undone. The request for the chair in the second round
        // drops the ball from what can be redone, so the Redo at the end brings the chair alone.
        foreach (var id in (string[])["ball", "chair"])
        {
            var edit = PendingEdit.Begin();
            Undo();
            edit.Make(() => Add(id));
            Frames(5);
        }
        Redo();
        Frames(5);
        Assert.Equal("chair", Assert.Single(All<ArchiveProp>()).id);
    });

    /// <summary>
    /// The ball is asked for before the chair in these cases. In "chair comes, &lt; , ball comes"
    /// the undo takes the chair, the later request, and the ball still appears. In "ball comes,
    /// &lt; , chair comes" it strikes the chair before that has come, and the chair stays out.
    /// </summary>
    [Theory]
    [InlineData("ball comes, < , chair comes", "ball")]
    [InlineData("ball comes, < , > , chair comes", "ball,chair")]
    [InlineData("ball comes, < , < , > , > , chair comes", "ball,chair")]
    [InlineData("< , ball comes, chair comes, > ", "ball,chair")]
    [InlineData("< , ball comes, > , chair comes", "ball,chair")]
    [InlineData("< , < , > , ball comes, > , chair comes", "ball,chair")]
    [InlineData("chair comes, < , ball comes", "ball")]
    [InlineData("both come, < ", "ball")]
    [InlineData("both come, < , < , > ", "ball")]
    public void Two_are_undone_and_redone_in_the_order_in_which_they_were_asked_for(string events, string expected) => Run(() =>
    {
        AddProp("pro/table");
        Frames(3);
        var (ball, chair) = (PendingEdit.Begin(), PendingEdit.Begin());
        foreach (var happening in events.Split(',', StringSplitOptions.TrimEntries))
        {
            if (happening == "<") Undo();
            if (happening == ">") Redo();
            if (happening is "ball comes" or "both come") ball.Make(static () => Add("ball"));
            if (happening is "chair comes" or "both come") chair.Make(static () => Add("chair"));
            Frames(5);
        }
        var added = All<ArchiveProp>().Select(static prop => prop.id).Where(static id => id != "table");
        // Sorted, as the order of arrival isn't in question here, and without the table, which was
        // there before the requests.
        Assert.Equal(expected, string.Join(',', added.Order()));
    });

    /// <summary>
    /// The undos are sent before either prop arrives. The first takes the chair, the second the
    /// ball and the third the table, so a count of 2 leaves the table alone.
    /// </summary>
    [Theory]
    [InlineData(1, "table,ball")]
    [InlineData(2, "table")]
    [InlineData(3, "")]
    public void Several_undos_of_one_frame_take_back_what_arrives_between_them(int undoCount, string expected) => Run(() =>
    {
        AddProp("pro/table");
        Frames(3);
        var (ball, chair) = (PendingEdit.Begin(), PendingEdit.Begin());
        var undo = new OperHistory { OperType = OperHistory.Types.OperType.Last };
        for (var i = 0; i < undoCount; i++) Send(Method.OperHistory, undo);   // each waits for a frame of its own
        ball.Make(static () => Add("ball"));
        chair.Make(static () => Add("chair"));
        Frames(10);
        Assert.Equal(expected, Props);
    });

    [Fact]
    public void A_key_or_click_waits_for_the_undos_before_it() => Run(() =>
    {
        string[] props = ["table", "ball", "chair"];
        foreach (var id in props)
        {
            AddProp($"pro/{id}");
            Frames(3);
        }
        var undo = new OperHistory { OperType = OperHistory.Types.OperType.Last };
        foreach (var _ in props) SendByPerson(Method.OperHistory, undo);
        Frames();
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.A });
        Input.Send(new() { Kind = InputKind.KeyUp, Key = Key.A });
        // Stops at the first frame in which the key counts as pressed, or after ten. Had the key
        // overtaken an undo, a prop would still be in the scene at that moment.
        for (var frame = 0; frame < 10 && !Input.Pressed(Key.A); frame++) Frames();
        Assert.True(Input.Pressed(Key.A));
        Assert.Equal("", Props);
    });

    [Fact]
    public void Redo_leaves_out_what_was_undone_before_it_was_asked_for() => Run(() =>
    {
        AddProp("pro/table");
        Frames(3);
        AddProp("pro/ball");
        Frames(3);
        Undo();
        PendingEdit.Begin(cancel: static () => { });   // a photograph
        // The ball was undone before the photograph was asked for, so Redo can't reach it while
        // that request is open. Once an Undo has ended the request, the same Redo brings the ball
        // back.
        Redo();
        Assert.Equal("table", Props);
        Undo();   // ends the photograph
        Redo();
        Assert.Equal("table,ball", Props);

        Undo();
        // This request ends with a result instead. The chair takes the place of the undone ball in
        // the history, and one Undo removes it.
        var chair = PendingEdit.Begin();
        Redo();
        chair.Make(static () => Add("chair"));
        Frames(5);
        Assert.Equal("table,chair", Props);
        Undo();
        Assert.Equal("table", Props);
    });

    /// <summary>
    /// Unsorted, so the order of the names counts in the expected strings.
    /// </summary>
    static string Props => string.Join(',', All<ArchiveProp>().Select(static prop => prop.id));

    static void Add(string id) => Send(Method.AddProp, new AddProp { Id = id, Path = $"pro/{id}" });
}
