/*
 * Drives text entry through the whole input path and through its parts. Tests inside Stage.Run put
 * a field on a canvas and feed it taps, keys and text through Ui, Input or the SDL event queue,
 * then check the field's text, its Changed and Ended events, and UiEvents.Editing. The others work
 * on TextEdit, which holds text, caret, selection and undo history, or on TextBlock, which splits
 * text into lines, without a stage. A modifier key sent as KeyDown gets no KeyUp, so it stays held
 * until its test ends.
 */
using SDL;
using Xunit;

namespace Tovix.Platform.Tests;

public class TypingTests
{
    /// <summary>
    /// The Ended handler destroys the button and makes a new one while the press that ended the
    /// edit is still being handled. The click counts only if the target of the press is looked up
    /// after that handler has run; a target found earlier would be the destroyed button.
    /// </summary>
    [Fact]
    public void The_press_that_ends_an_edit_hits_the_rebuilt_row() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var field = root.Field("a");
        ((RectNode)field.Transform.Parent!).At(0, 0);
        var ends = 0;
        var clicks = 0;
        // Removes the button of the previous call by its name. On the first call there is none,
        // which the null check allows.
        void Build()
        {
            root.Transform.Child("new")?.Object.Destroy();
            var button = root.Button("new");
            button.Node.At(100, 0);
            button.Clicked += () => clicks++;
        }
        Build();
        field.Ended += _ =>
        {
            ends++;
            Build();
        };
        Ui.Tap(new(40, 40));
        Assert.True(UiEvents.Editing);
        // The button starts at x = 100, so this tap lands on it and outside the field: one press
        // both ends the edit and clicks.
        Ui.Tap(new(140, 40));
        Assert.Equal((1, 1, false), (ends, clicks, UiEvents.Editing));

        // Starts a second edit, which the press on empty space ends, so the count of ends goes to
        // 2.
        Ui.Tap(new(40, 40));
        Ui.Press(new(300, 180));   // Empty space, so the viewport receives this same press.
        // The phase must still be Began: the press reaches the touches in the frame in which it
        // ends the edit, neither swallowed nor a frame late.
        Assert.Equal((2, TouchPhase.Began), (ends, Input.Touches[0].Phase));
        Ui.Release(new(300, 180));
    });

    /// <summary>
    /// The pointer events and the key presses are all queued before a frame runs. The click has to
    /// give the field its focus before the keys are handled, or they would be lost. That "3.5"
    /// replaces "12" instead of joining it shows that the click also selected the old text.
    /// </summary>
    [Fact]
    public unsafe void Keys_that_follow_a_click_within_one_slow_frame_are_typed() => Stage.Run(() =>
    {
        var field = Ui.Canvas().Field("12");
        var at = ((RectNode)field.Transform).Middle();
        Ui.Move(at);
        Input.Send(new() { Kind = InputKind.Down, Position = at });
        Input.Send(new() { Kind = InputKind.Up, Position = at });
        SDL_Scancode[] typed = [SDL_Scancode.SDL_SCANCODE_3, SDL_Scancode.SDL_SCANCODE_PERIOD, SDL_Scancode.SDL_SCANCODE_KP_5];
        foreach (var code in typed)
        {
            var press = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_KEY_DOWN };
            press.key.down = true;
            press.key.scancode = code;
            press.key.mod = SDL_Keymod.SDL_KMOD_NUM;
            // The key code is looked up without modifiers, while the event itself carries Num
            // Lock. No text event is pushed, so the field must turn the key presses into
            // characters itself, with keypad 5 giving the digit 5.
            press.key.key = SDL3.SDL_GetKeyFromScancode(code, SDL_Keymod.SDL_KMOD_NONE, key_event: true);
            SDL3.SDL_PushEvent(&press);
        }
        Stage.Frames(3);
        Assert.Equal("3.5", field.Text);
    });

    [Fact]
    public void A_line_that_is_wider_than_its_field_can_end_with_spaces() => Stage.Run(() =>
    {
        var field = Ui.Canvas().Field("");
        field.Focus();
        // Each round adds three characters, so 40 rounds give 120. A shorter text would mean that
        // spaces at the end of a full line had been dropped.
        for (var i = 0; i < 40; i++) Ui.Type("a  ");
        Assert.Equal(120, field.Text.Length);
    });

    [Fact]
    public void Keys_belong_to_the_input_method_while_it_composes() => Stage.Run(() =>
    {
        var changes = new List<string>();
        var ends = 0;
        var field = Ui.Canvas().Field("");
        field.Changed += changes.Add;
        field.Ended += _ => ends++;
        field.Focus();
        // Text that is still being composed is only a preview: it neither enters field.Text nor
        // raises Changed.
        Ui.Send(new InputEvent { Kind = InputKind.Compose, Text = "ni", Caret = 2 });
        Assert.Equal("", field.Text);
        // This Enter chooses a candidate in the input method, so it must not end the edit. The
        // count of ends is checked below, after the composition is over.
        Ui.Key(Key.Enter);
        // The empty composition closes the preview, and the text event in the same batch delivers
        // the result. Changed therefore comes once, with the final character only.
        Ui.Send(new InputEvent { Kind = InputKind.Compose, Text = "" }, new InputEvent { Kind = InputKind.Text, Text = "你" });
        Assert.Equal(["你"], changes);
        Assert.Equal(0, ends);
        Ui.Key(Key.Enter);
        Assert.Equal(1, ends);
    });

    [Fact]
    public void Escape_restores_the_text_and_changes_by_code_do_not_raise_Ended() => Stage.Run(() =>
    {
        var changes = new List<string>();
        var ends = new List<string>();
        var field = Ui.Canvas().Field("old");
        // The content rule restricts what is typed, not what code sets: "old" is no number, yet
        // Escape must bring it back.
        field.Content = TextContent.Decimal;
        field.Changed += changes.Add;
        field.Ended += ends.Add;
        field.Focus();
        Ui.Type("3");   // Replaces the whole text, which was selected.
        Ui.Key(Key.Escape);
        Assert.Equal(["3", "old"], changes);
        // Three ways to set a text by code: assigning the present text raises nothing, SetSilently
        // changes it without an event, and assigning a different text raises Changed but not
        // Ended.
        field.Text = "old";
        field.SetSilently("code");
        field.Text = "caption";
        field.Focus();
        field.Object.Active = false;   // Hiding raises no event.
        Assert.Equal(["3", "old", "caption"], changes);
        Assert.Equal(["old"], ends);
        Assert.False(UiEvents.Editing);
    });

    /// <summary>
    /// A text that a Changed listener has received stays after Escape; without a listener the field
    /// still has it to itself and goes back to "old". The decimal field of the test above goes back
    /// even though it has a listener, so the kind of content matters too.
    /// </summary>
    [Theory, InlineData(true, "new"), InlineData(false, "old")]
    public void Escape_takes_back_only_a_text_that_nobody_else_has(bool isReported, string left) => Stage.Run(() =>
    {
        var field = Ui.Canvas().Field("old");
        // The handler does nothing because only the presence of a listener counts.
        if (isReported) field.Changed += static _ => { };
        field.Focus();
        Ui.Type("new");
        Ui.Key(Key.Escape);
        Assert.Equal((left, false), (field.Text, field.IsEdited));
    });

    [Fact]
    public void Tab_goes_round_the_fields_that_can_be_edited() => Stage.Run(() =>
    {
        var root = Ui.Canvas();
        var fields = new[] { "x", "y", "locked", "z" }.Select(text => root.Field(text)).ToArray();
        fields[2].Interactable = false;
        fields[0].Focus();
        // Focus by Tab selects the whole text, so each digit replaces one: "x" becomes 1, "y"
        // becomes 2, the locked field is passed over and "z" becomes 3. The third Tab wraps round
        // to the first field.
        foreach (var number in "123")
        {
            Ui.Type($"{number}");
            Ui.Key(Key.Tab);
        }
        Assert.True(fields[0].IsEdited);
        // With Shift held, Tab goes backwards from the first field and wraps to the last, where
        // "4" replaces the 3.
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.LeftShift });
        Ui.Key(Key.Tab);
        Ui.Type("4");
        Assert.Equal(["1", "2", "locked", "4"], fields.Select(static field => field.Text));
    });

    [Fact]
    public void Undo_and_redo_return_to_earlier_texts_and_a_text_goes_on_after_other_shortcuts() => Stage.Run(() =>
    {
        var field = Ui.Canvas().Field("old");
        field.Focus();
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.LeftCtrl });
        // Sends the key and tells whether the field has used it up. A key that is not taken
        // remains available to other shortcuts.
        bool IsTaken(Key key)
        {
            Ui.Key(key);
            return Input.Events[0].Taken;
        }
        // Letters typed in a row form one undo step. Moving the caret with Home starts another, so
        // "a " is undone separately from "new".
        foreach (var letter in "new") Ui.Type($"{letter}");
        Ui.Key(Key.Home);
        Ui.Type("a ");
        foreach (var (key, text) in (ReadOnlySpan<(Key, string)>)
            [(Key.Z, "new"), (Key.Z, "old"), (Key.Y, "new"), (Key.Y, "a new"), (Key.Z, "new")])
        {
            Assert.True(IsTaken(key));
            Assert.Equal(text, field.Text);
        }
        Ui.Type("s");   // the version before is given up
        var ends = new List<string>();
        field.Ended += ends.Add;
        // Keys that the field does not take: Ctrl+Y with nothing left to redo ends the edit, while
        // Ctrl+S leaves a free text in edit but ends a decimal one. The typed count is a digit,
        // which both kinds of content accept.
        foreach (var (key, content, goesOn) in (ReadOnlySpan<(Key, TextContent, bool)>)
            [(Key.Y, TextContent.Free, false), (Key.S, TextContent.Free, true), (Key.S, TextContent.Decimal, false)])
        {
            field.Content = content;
            field.Focus();
            Ui.Type($"{ends.Count}");
            Assert.Equal((false, goesOn), (IsTaken(key), field.IsEdited));
            UiEvents.EndEditing();
        }
        Assert.Equal(4, ends.Count);
    });

    /// <summary>
    /// With a listener the owner already knows "typed", so what it sends through Follow is newer
    /// and wins. Without one the typed text exists only in the field and must not be overwritten.
    /// The edit goes on in both cases.
    /// </summary>
    [Theory]
    [InlineData(true, "of the owner"), InlineData(false, "typed")]
    public void A_text_follows_its_owner_unless_only_the_field_has_it(bool isReported, string text) => Stage.Run(() =>
    {
        var field = Ui.Canvas().Field("");
        if (isReported) field.Changed += static _ => { };
        field.Focus();
        Ui.Type("typed");
        Stage.Frames(10);
        field.Follow("of the owner");
        Assert.Equal((text, true), (field.Text, field.IsEdited));
    });

    [Fact]
    public void A_text_is_undone_by_a_few_words_or_back_to_a_pause_or_a_save() => Stage.Run(() =>
    {
        var field = Ui.Canvas().Field("");
        field.Focus();
        foreach (var letter in "the girl looks at the moon") Ui.Type($"{letter}");
        // Long enough to count as a pause, so the characters typed next begin a new undo step.
        Stage.Frames(70);
        Ui.Type("，她");
        // The first call hands over what has been typed; the second finds nothing new and returns
        // false. The commit also closes the undo step, which separates the last character from the
        // two before it.
        Assert.True(UiEvents.CommitTyped());
        Assert.False(UiEvents.CommitTyped());
        Ui.Type("笑");
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.LeftCtrl });
        // The four undos stop at the commit, at the pause, before the last word and at the empty
        // start.
        foreach (var text in new[] { "the girl looks at the moon，她", "the girl looks at the moon", "the girl looks at the", "" })
        {
            Ui.Key(Key.Z);
            Assert.Equal(text, field.Text);
        }
    });

    /// <summary>
    /// One undo removes only the last group of letters: " moon" in the first case and the last four
    /// characters in the second, where no spaces mark the words.
    /// </summary>
    [Theory]
    [InlineData("the girl looks at the moon", "the girl looks at the"), InlineData("她看着月亮走过了那座桥", "她看着月亮走过")]
    public void A_long_text_is_undone_by_a_few_words(string typed, string left)
    {
        var edit = new TextEdit("");
        foreach (var letter in typed) edit.Insert($"{letter}");
        Assert.True(edit.Undo());
        Assert.Equal(left, edit.Text);
    }

    /// <summary>
    /// The caret lands after the changed part: "red " is inserted at 2 and ends at 6, while
    /// removing it leaves the caret at 2. The two emoji differ in their first UTF-16 unit and share
    /// the second, so comparing single units from the end would put the caret at 1, inside a
    /// character.
    /// </summary>
    [Theory]
    [InlineData("a moon", "a red moon", 6), InlineData("a red moon", "a moon", 2), InlineData("keyy", "key", 3), InlineData("😀", "🨀", 2)]
    public void The_caret_goes_to_where_undo_has_changed_the_text(string before, string after, int caret)
    {
        var edit = new TextEdit(before);
        edit.Replace(after);
        Assert.Equal(caret, edit.Caret);
    }

    /// <summary>
    /// Columns are content, limit, typed and expected text; a limit of 0 means none. Full-width
    /// digits and stops become plain ones. One comma alone is a decimal point, but several commas,
    /// or a comma before a point, separate thousands. An emoji takes two units, so after "a" it
    /// does not fit into a limit of 2 and is left out whole.
    /// </summary>
    public static TheoryData<TextContent, int, string, string> TypingCases => new()
    {
        { TextContent.Integer, 0, "a-1２-", "-12" },
        { TextContent.Integer, 0, "2.5", "2" },
        { TextContent.Decimal, 0, "-1E-3", "-1e-3" },
        { TextContent.Decimal, 0, "30 degrees", "30" },
        { TextContent.Decimal, 0, "1。5.5", "1.55" },
        { TextContent.Decimal, 0, "2,5", "2.5" },
        { TextContent.Decimal, 0, "2，5", "2.5" },
        { TextContent.Decimal, 0, "1,234.5", "1234.5" },
        { TextContent.Decimal, 0, "1,234,567", "1234567" },
        { TextContent.Free, 3, "光影镜头", "光影镜" },
        { TextContent.Free, 2, "a😀", "a" },
        { TextContent.Free, 0, "a\r\nb\n\tc\n", "a b c" },
    };

    /// <summary>
    /// The whole string arrives in one Insert, as with a paste, so the meaning of a comma can
    /// depend on what follows it. The next test enters one key at a time.
    /// </summary>
    [Theory]
    [MemberData(nameof(TypingCases))]
    public void Content_and_limit_restrict_typed_text(TextContent content, int limit, string typed, string taken)
    {
        var edit = new TextEdit("") { Content = content, Limit = limit };
        edit.Insert(typed);
        Assert.Equal(taken, edit.Text);
    }

    /// <summary>
    /// What follows the part that an integer cannot hold must be dropped too: "2,57" gives 2, not
    /// 257.
    /// </summary>
    [Theory]
    [InlineData(TextContent.Decimal, "2,5", "2.5")]
    [InlineData(TextContent.Integer, "2,57", "2")]
    [InlineData(TextContent.Decimal, "1e9", "1e9")]
    [InlineData(TextContent.Integer, "1e9", "1")]
    public void Keys_become_the_number_that_they_mean_or_a_part_of_it(TextContent content, string keys, string text)
    {
        var edit = new TextEdit("") { Content = content };
        foreach (var key in keys) edit.Insert($"{key}");
        Assert.Equal(text, edit.Text);
        // Typing must work normally again after ignored keys: "2.5" loses its 5 and becomes
        // "2.34", and "2" becomes "34".
        edit.Delete(forward: false, word: false);
        edit.Insert("3");
        edit.Insert("4");
        Assert.Equal(text[..^1] + "34", edit.Text);
    }

    [Fact]
    public void Whole_characters_are_deleted_and_stepped_over()
    {
        var edit = new TextEdit("a😀e\u0301");
        // Index 3 lies after "a" (one unit) and the emoji (two). Deleting forward removes the "e"
        // together with its combining accent, and stepping back crosses both units of the emoji,
        // to 1.
        edit.MoveTo(3, select: false);
        edit.Delete(forward: true, word: false);
        Assert.Equal("a😀", edit.Text);
        edit.Step(forward: false, select: false, word: false);
        Assert.Equal(1, edit.Caret);
        edit.Delete(forward: true, word: false);
        Assert.Equal("a", edit.Text);
    }

    [Fact]
    public void With_Ctrl_the_keys_work_on_whole_words() => Stage.Run(() =>
    {
        var field = Ui.Canvas().Field("the girl，看着月亮 走过了 桥。");
        field.Focus();
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.LeftCtrl });
        // Each typed character marks where the caret went. Punctuation and spaces bound a word,
        // and a run of Chinese characters between them counts as one. Backspace also takes the
        // space after the word it removes, while Delete leaves that space.
        Press(Key.Left, "古", "the girl，看着月亮 走过了 古桥。");
        Press(Key.Backspace, "", "the girl，看着月亮 走过了 桥。");
        Press(Key.Backspace, "", "the girl，看着月亮 桥。");
        Press(Key.Left, "只", "the girl，只看着月亮 桥。");
        Press(Key.Delete, "", "the girl，只 桥。");
        Press(Key.Right, "在", "the girl，只 桥在。");
        // Ctrl is still down, so Left now selects the word before the caret, and the typed
        // character replaces it.
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.LeftShift });
        Press(Key.Left, "山", "the girl，只 山。");

        void Press(Key key, string typed, string text)
        {
            Ui.Key(key);
            if (typed != "") Ui.Type(typed);
            Assert.Equal(text, field.Text);
        }
    });

    [Fact]
    public void A_click_with_Shift_selects_the_text_up_to_there() => Stage.Run(() =>
    {
        var field = Ui.Canvas().Field("moon");
        field.Focus();
        Ui.Key(Key.Home);
        Input.Send(new() { Kind = InputKind.KeyDown, Key = Key.LeftShift });
        var box = ((RectNode)field.Transform).WorldBox;
        // Just inside the right edge counts as the end of the text. With the caret at the start,
        // everything is selected and "sun" replaces it.
        Ui.Tap(new(box.Max.X - 2, (box.Min.Y + box.Max.Y) / 2));
        Ui.Type("sun");
        Assert.Equal("sun", field.Text);
    });

    /// <summary>
    /// In a number the sign and the point do not bound the selection, so index 4 of "-0.15" selects
    /// all of it. In free text only the word around the index is selected.
    /// </summary>
    [Theory]
    [InlineData(TextContent.Decimal, "-0.15", 4, "-0.15")]
    [InlineData(TextContent.Free, "two words", 5, "words")]
    public void A_double_click_selects_a_word_or_the_whole_number(TextContent content, string text, int at, string selected)
    {
        var edit = new TextEdit(text) { Content = content };
        edit.SelectWord(at);
        Assert.Equal(selected, edit.Selection);
    }

    /// <summary>
    /// A bar marks each line break. Four characters split 2 and 2 rather than 3 and 1; a closing
    /// mark may not begin a line, nor an opening bracket end one. A space stays on the line before
    /// the break, and a word without a place to break is cut.
    /// </summary>
    public static TheoryData<string, string> WrappingCases => new()
    {
        { "摄像机", "摄像机" },
        { "三点灯光", "三点|灯光" },
        { "全局/局部", "全局/|局部" },
        { "添加角色。", "添加角|色。" },
        { "一二三，四", "一二|三，四" },
        { "keys and", "keys |and" },
        { "unbreakable", "unb|reak|able" },
        { "point_1", "point_|1" },
        { "（一二三", "（一|二三" },
    };

    [Theory]
    [MemberData(nameof(WrappingCases))]
    public void Text_wraps_into_the_fewest_lines_of_balanced_length(string text, string lines)
    {
        var block = new TextBlock();
        block.Wrap(text, 24, Grid.Cell - 8);
        Assert.Equal(lines, string.Join('|', block.Lines.Select(l => text[l.Start..l.End])));
    }

    [Fact]
    public void A_number_shrinks_rather_than_breaking_into_two_lines()
    {
        var block = new TextBlock();
        // The sign and the point would be places to break, but a number that fits on one line at a
        // smaller size must stay whole.
        block.Fit("-890.00", 18, 31, 73, 73);
        Assert.Single(block.Lines);
        block.Fit("-18900000.00", 18, 31, 73, 73);   // too long even at the smallest size
        Assert.Equal(2, block.Lines.Count);
    }

    [Fact]
    public void Text_that_overflows_at_the_smallest_size_ends_in_an_ellipsis()
    {
        var block = new TextBlock();
        block.Fit("保存为新的姿势预设", 18, 31, 73, 73);
        // Nine characters still fit uncut at size 20. Twice as many do not, so the text is
        // shortened until it fits; the extra 0.1 allows for rounding.
        Assert.Equal((20, "保存为新的姿势预设"), (block.Size, block.Text));
        block.Fit("保存为新的姿势预设保存为新的姿势预设", 18, 31, 73, 73);
        Assert.EndsWith("…", block.Text);
        Assert.True(block.Width <= 73.1f && block.Height <= 73.1f);
    }
}
