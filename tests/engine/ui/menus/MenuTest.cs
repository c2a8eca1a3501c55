using System.Numerics;
using System.Text;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;
using Xunit.Sdk;
using OperTarget = Tovix3.SaveTovixPose.Types.OperTarget;

namespace Tovix.Tests;

/// <summary>
/// Base of menu tests. It operates the real menu bars with the pointer and the keyboard. A button is named by its caption, its whole
/// label or its parameter; the deepest row that has such a button wins, and the bottom bar is searched before the top bar.
/// </summary>
public abstract class MenuTest : FigureTest
{
    /// <summary>Enough for a command to be executed and a 100 ms timer to fire.</summary>
    const int SettleFrames = 8;

    readonly StringBuilder recordedRows = new();

    /// <summary>The messages of the feedback line since the test began.</summary>
    protected static List<string> Feedback { get; } = [];

    static NewRuruzAdiView Bars => Assert.Single(SceneObject.All<NewRuruzAdiView>());

    /// <summary>Runs the test with the interface shown and only the first rows open.</summary>
    protected static new void Run(Action test) => EngineTest.Run(() =>
    {
        StartInterface();
        // Other tests post a selection type without selecting anything, which loading a scene does not undo.
        EventManager.Post(MODEL_EVENT.SELECT_TYPE, ObjType.None);
        Frames();
        Feedback.Clear();
        using var listener = EventManager.AddEventListener(UIEvent.IMMEDIATE_COMMAND, Feedback.Add);
        try
        {
            test();
        }
        finally
        {
            // Ends picks and previews, so that they do not reach the next test.
            EventManager.Post(UIEvent.MAIN_UI_LOCK_MENU, false);
            Menu.Bottom.Remove(1);
            Settle();
        }
    });

    protected static void Settle() => Frames(SettleFrames);

    /// <summary>Deletes all self-made entries of one kind.</summary>
    protected static void ClearSelfMade(OperTarget target)
    {
        while (ArchiveCom.Get.diyPoseData.List(target).Count > 0)
        {
            Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = target, OperType = SaveTovixPose.Types.OperType.Delete });
            Frames(2);
        }
    }

    protected static ButtonGroup? BottomRow(int row) => Bars.BottomRows[row];
    protected static ButtonGroup? TopRow(int row) => Bars.TopRows[row];

    /// <summary>The captions that a row shows; empty if it is closed.</summary>
    protected static string[] Captions(ButtonGroup? row) => [.. ButtonsOf(row).Select(static button => button.view.GetText())];

    /// <param name="name">A caption, a whole label or a parameter.</param>
    /// <param name="row">Restricts the search, for names that occur in several rows.</param>
    protected static CommonButton Button(string name, ButtonGroup? row = null)
    {
        var rows = row == null ? OpenRows().Select(static open => open.Row).Reverse().ToArray() : [row];
        foreach (var buttons in rows.Select(ButtonsOf))
        {
            var found = Array.FindAll(buttons, button => button.view.GetText() == name || button.Record.name == name);
            if (found.Length != 1 && Array.FindAll(buttons, button => $"{button.Record.eventParms}" == name) is [var only]) return only;
            if (found.Length == 1) return found[0];
            if (found.Length > 1) throw new XunitException($"Several buttons read \"{name}\"; name one by its parameter.");
        }
        throw new XunitException($"No button \"{name}\" in:\n{string.Join('\n', rows.Select(r => string.Join(" | ", Captions(r))))}");
    }

    protected static bool IsOn(string name) => Button(name).CurrentState() == ButtonState.Selected;
    protected static bool IsDisabled(string name) => Button(name).CurrentState() == ButtonState.Disable;
    protected static string TextOf(string name) => Button(name).view.GetText();

    /// <summary>Taps the buttons one after another, and waits for the commands and refreshes of each.</summary>
    protected static void Tap(params string[] names)
    {
        foreach (var name in names) Tap(Button(name));
    }

    protected static void Tap(CommonButton button)
    {
        Ui.Tap(Reach(button));
        Settle();
    }

    /// <summary>Drags a number to the right. Ten pixels are one step of a value button and 0.1 of a decimal number.</summary>
    /// <param name="whileHeld">Runs at the end of the drag, after pending refreshes and before the release.</param>
    protected static void Drag(string name, float pixels, Action? whileHeld = null) => Drag(Button(name), pixels, whileHeld);

    protected static void Drag(CommonButton button, float pixels, Action? whileHeld = null)
    {
        const int Moves = 4;
        var from = Reach(button);
        var to = from + new Vector2(pixels, 0);
        Ui.Move(from);
        Ui.Press(from);
        for (var move = 1; move <= Moves; move++)
        {
            Ui.Move(Vector2.Lerp(from, to, (float)move / Moves));
            Settle();   // A refresh in the middle of the drag must not interrupt it.
        }
        whileHeld?.Invoke();
        Ui.Release(to);
        Settle();
    }

    /// <summary>Replaces the text of a number and presses Enter.</summary>
    protected static void Type(string name, string text)
    {
        BeginTyping(name, text);
        Ui.Key(Key.Enter);
        Settle();
    }

    /// <summary>Replaces the text of a number, which keeps the focus.</summary>
    protected static void BeginTyping(string name, string text)
    {
        Ui.Tap(Reach(Button(name)));
        Ui.Type(text);
    }

    /// <summary>Taps the open color board. X is the hue; y runs from black at 0 over the pure color at 0.5 to white at 1.</summary>
    protected static void PickColor(float x, float y)
    {
        var field = (RectNode)Assert.Single(SceneObject.All<ColorBoard>()).Transform.Child("image")!;
        var point = field.ToWorld(new(field.Box.Min + new Vector2(x, y) * field.Box.Size, 0));
        Ui.Tap(new(point.X, point.Y));
        Settle();
    }

    protected static void Deselect()
    {
        InputCom.Get.UnSelectTargetObject();
        Settle();
    }

    /// <summary>Taps the buttons and records, for <see cref="AssertApproved"/>, the rows that the last one has opened.</summary>
    protected void TapAndRecord(params string[] names)
    {
        Tap(names[..^1]);
        var before = OpenRows().ToArray();
        Tap(names[^1]);
        foreach (var (title, row) in OpenRows().Except(before)) Record($"{string.Join(" > ", names)}: {title}", row);
    }

    /// <summary>Records one row for <see cref="AssertApproved"/>: label, type, state, key and parameter of each button.</summary>
    protected void Record(string heading, ButtonGroup? row)
    {
        Assert.NotNull(row);
        recordedRows.Append($"# {Escape(heading)}\n");
        foreach (var button in row.Buttons) recordedRows.Append($"{Describe(button.Record)}\n");
        foreach (var combiner in row.Combines)
        {
            recordedRows.Append($"{combiner.GetType().Name}{string.Concat(combiner.GetTexts().Select(static text => $" \"{text}\""))}\n");
            foreach (var button in combiner.GetButtons()) recordedRows.Append($"    {Describe(button.Record)}\n");
        }
        recordedRows.Append('\n');
    }

    /// <summary>
    /// Compares the recorded rows with approved/NAME.txt. If they differ it writes approved/NAME.received.txt; review that file and
    /// rename it to approve the change.
    /// </summary>
    protected void AssertApproved(string menuName)
    {
        var path = Path.Combine(ApprovedFolder(), menuName);
        var approved = System.IO.File.Exists(path + ".txt") ? System.IO.File.ReadAllText(path + ".txt").ReplaceLineEndings("\n") : "";
        var received = recordedRows.ToString().TrimEnd() + "\n";
        recordedRows.Clear();
        if (received == approved) System.IO.File.Delete(path + ".received.txt");
        else System.IO.File.WriteAllText(path + ".received.txt", received);
        Assert.Equal(approved, received);
    }

    static string ApprovedFolder()
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        while (folder.GetFiles("*.csproj").Length == 0) folder = folder.Parent ?? throw new XunitException("The sources were not found.");
        return Path.Combine(folder.FullName, "ui", "menus", "approved");
    }

    static string Describe(ButtonParams button)
    {
        var parameter = button.eventParms switch
        {
            ClipInfo clip => clip.icon,
            Google.Protobuf.IMessage => "its content",
            var other => other,
        };
        var effect = button.hasNoEffect ? ", without effect" : "";
        return Escape($"{button.name}, {button.type}, {button.beginState}, {button.newEvent?.Name ?? "-"}, {parameter ?? "-"}{effect}");
    }

    static string Escape(string text) => text.Replace("\n", "\\n");

    protected static CommonButton[] ButtonsOf(ButtonGroup? row) =>
        row == null ? [] : [.. row.Buttons, .. row.Combines.SelectMany(static combiner => combiner.GetButtons())];

    protected static IEnumerable<(string Title, ButtonGroup Row)> OpenRows()
    {
        foreach (var (bar, rows) in new[] { ("top", Bars.TopRows), ("bottom", Bars.BottomRows) })
            for (var i = 0; i < MenuBar.RowCount; i++)
                if (rows[i] is { } row) yield return ($"{bar} row {i}", row);
    }

    /// <summary>Scrolls the button into view and returns its center in pixels.</summary>
    static Vector2 Reach(CommonButton button)
    {
        Assert.False(button.CurrentState() == ButtonState.Disable, $"\"{button.Record.name}\" is disabled.");
        Frames();   // A new row gets its position in the next layout pass.
        var node = (RectNode)button.Transform;
        button.Object.Above<ScrollView>()?.Reveal(node);
        return node.Middle();
    }
}
