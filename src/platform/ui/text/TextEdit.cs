using System.Globalization;
using System.Text;

namespace Tovix.Platform;

public enum TextContent { Free, Integer, Decimal }

/// <summary>The state of a text being edited: caret, selection, history and input method (IME) composition.</summary>
sealed class TextEdit(string text)
{
    const int StepBytes = 20;   // not letters, because a Chinese character says as much as three of them

    const double PauseSeconds = 1;

    sealed record Version(string Text, int Anchor, int Caret);

    readonly Stack<Version> undone = new();
    readonly Stack<Version> past = new();
    int lastChangeEnd = -1;   // what is typed or deleted from there is part of the same undo step
    double lastChangeTime;

    public string Text { get; private set; } = text;
    /// <summary>The selection extends from here to the caret. Initially the whole text is selected.</summary>
    public int Anchor { get; private set; }
    public int Caret { get; private set; } = text.Length;
    public TextContent Content { get; init; }
    /// <summary>The maximum length in characters, or 0 for no limit.</summary>
    public int Limit { get; init; }

    /// <summary>Identifies the undo step that is being typed; null before the first.</summary>
    public object? TypedStep => past.TryPeek(out var version) ? version : null;

    /// <summary>Uncommitted IME text. While there is any, the IME handles Enter, Escape and the arrow keys.</summary>
    public string Composing { get; private set; } = "";
    int composingCaret;
    int fractionStart = -1;   // where a decimal point or an exponent was typed into an integer

    public int Start => Math.Min(Anchor, Caret);
    public int End => Math.Max(Anchor, Caret);
    public string Selection => Text[Start..End];

    /// <summary>The text to display, with the IME composition in place of the selection.</summary>
    public string DisplayText => Composing.Length == 0 ? Text : Text[..Start] + Composing + Text[End..];
    public int DisplayCaret => Composing.Length == 0 ? Caret : Start + composingCaret;

    public void Compose(string text, int caret)
    {
        Composing = text;
        composingCaret = Math.Clamp(caret, 0, text.Length);
    }

    public void Insert(string typed)
    {
        Composing = "";
        var deletes = typed.Length == 0;
        var fits = new StringBuilder();
        typed = Content == TextContent.Free ? InOneLine(typed) : WithDecimalPoint(WithoutUnit(typed));
        foreach (var c in typed)
            if (Filter(c, fits) is { } taken) fits.Append(taken);
        var room = Limit > 0 ? Math.Max(0, Limit - (Text.Length - (End - Start))) : int.MaxValue;
        var added = fits.ToString();
        if (added.Length > room) added = added[..(room > 0 && char.IsHighSurrogate(added[room - 1]) ? room - 1 : room)];
        if (added.Length == 0 && !deletes) return;
        Replace(Start, End, added);
    }

    /// <summary>Takes over a text that was not typed, and puts the caret where it has changed.</summary>
    public void Replace(string text)
    {
        Composing = "";
        past.Clear();
        undone.Clear();
        var start = text.AsSpan().CommonPrefixLength(Text);
        var end = text.Length;
        for (var i = Text.Length; Math.Min(end, i) > start && text[end - 1] == Text[i - 1]; i--) end--;
        if (end < text.Length && char.IsLowSurrogate(text[end])) end++;
        Show(new(text, end, end));
    }

    /// <summary>What is typed next is another undo step.</summary>
    public void EndStep() => lastChangeEnd = -1;

    /// <returns>False if there is nothing to undo.</returns>
    public bool Undo() => Return(past, undone);
    /// <returns>False if there is nothing to redo.</returns>
    public bool Redo() => Return(undone, past);

    bool Return(Stack<Version> from, Stack<Version> to)
    {
        if (!from.TryPop(out var version)) return false;
        to.Push(new(Text, Anchor, Caret));
        Show(version);
        return true;
    }

    void Show(Version version)
    {
        Text = version.Text;
        Anchor = version.Anchor;
        Caret = version.Caret;
        EndStep();
    }

    static string InOneLine(string typed) => string.Join(' ', typed.Split(['\r', '\n', '\t'], StringSplitOptions.RemoveEmptyEntries));

    /// <summary>Removes letters that would be read as an exponent, as in "30deg".</summary>
    static string WithoutUnit(string typed) =>
        typed.Length == 1 || Platform.Text.Number(typed) != null ? typed : typed.Replace("e", "", StringComparison.OrdinalIgnoreCase);

    /// <summary>Reads a comma as a decimal point, unless it separates thousands.</summary>
    static string WithDecimalPoint(string typed)
    {
        typed = typed.Replace('，', ',').Replace('．', '.').Replace('。', '.');   // from Chinese input methods
        var separatesThousands = typed.Contains('.') || typed.Count(static c => c == ',') > 1;
        return separatesThousands ? typed.Replace(",", "") : typed.Replace(',', '.');
    }

    char? Filter(char c, StringBuilder before)
    {
        if (Content == TextContent.Free) return char.IsControl(c) ? null : c;
        // Chinese input methods produce full-width digits and punctuation.
        c = c switch { >= '０' and <= '９' => (char)(c - '０' + '0'), '－' or '−' => '-', _ => c };
        var position = Start + before.Length;
        var last = before.Length > 0 ? before[^1] : Start > 0 ? Text[Start - 1] : ' ';
        var startsExponent = c is 'e' or 'E' && char.IsAsciiDigit(last);
        if (Content == TextContent.Integer && (c == '.' || startsExponent)) fractionStart = position;
        if (position == fractionStart) return null;   // 2.5 becomes 2, not 25
        var rest = string.Concat(Text.AsSpan(0, Start), before.ToString(), Text.AsSpan(End));
        return c switch
        {
            >= '0' and <= '9' => c,
            '-' when position == 0 && !rest.StartsWith('-') => c,
            '-' or '+' when last == 'e' => c,
            '.' when Content == TextContent.Decimal && !rest.Contains('.') && !rest.Contains('e') => c,
            _ when startsExponent && !rest.Contains('e') => 'e',
            _ => null,
        };
    }

    void Replace(int start, int end, string with)
    {
        if (start == end && with.Length == 0) return;
        if (lastChangeEnd < 0 || Content == TextContent.Free && IsNextStep(with)) past.Push(new(Text, Anchor, Caret));
        undone.Clear();
        fractionStart = -1;
        Text = string.Concat(Text.AsSpan(0, start), with, Text.AsSpan(end));
        Anchor = Caret = lastChangeEnd = start + with.Length;
        lastChangeTime = Clock.AnimationSeconds;
    }

    // A text is undone by a few words, or back to a pause or a move of the caret.
    bool IsNextStep(string next)
    {
        if (Start != End || Caret != lastChangeEnd || Clock.AnimationSeconds > lastChangeTime + PauseSeconds) return true;
        var stepStart = Math.Min(past.Peek().Anchor, past.Peek().Caret);
        if (next == "" || Caret <= stepStart || Encoding.UTF8.GetByteCount(Text.AsSpan(stepStart..Caret)) < StepBytes) return false;
        // Chinese has no spaces between its words.
        return !char.IsLetterOrDigit(Text[Caret - 1]) || !char.IsLetterOrDigit(next[0]) || next[0] >= '\u2E80';
    }

    /// <summary>Deletes the selection, or else one grapheme or word before or after the caret.</summary>
    public void Delete(bool forward, bool word)
    {
        var other = Start == End ? Next(forward, word) : Anchor;
        Replace(Math.Min(Caret, other), Math.Max(Caret, other), "");
    }

    public void MoveTo(int index, bool select)
    {
        Caret = Math.Clamp(index, 0, Text.Length);
        if (!select) Anchor = Caret;
    }

    /// <summary>Moves the caret by one grapheme or word.</summary>
    public void Step(bool forward, bool select, bool word) =>
        MoveTo(select || word || Start == End ? Next(forward, word) : forward ? End : Start, select);

    public void SelectAll()
    {
        Anchor = 0;
        Caret = Text.Length;
    }

    /// <summary>Selects the word at that index. A number is one word, with its sign and decimal point.</summary>
    public void SelectWord(int at)
    {
        if (Content != TextContent.Free)
        {
            SelectAll();
            return;
        }
        at = Math.Clamp(at, 0, Math.Max(0, Text.Length - 1));
        if (Text.Length == 0) return;
        var letters = char.IsLetterOrDigit(Text[at]);
        var start = at;
        var end = at + 1;
        while (start > 0 && char.IsLetterOrDigit(Text[start - 1]) == letters) start--;
        while (end < Text.Length && char.IsLetterOrDigit(Text[end]) == letters) end++;
        Anchor = start;
        Caret = end;
    }

    int Next(bool forward, bool word)
    {
        if (!word) return forward ? After(Caret) : Before(Caret);
        if (Content != TextContent.Free) return forward ? Text.Length : 0;
        var at = Caret;
        while (IsNext(letter: false)) at += forward ? 1 : -1;
        while (IsNext(letter: true)) at += forward ? 1 : -1;
        return at;

        bool IsNext(bool letter) => (forward ? at < Text.Length : at > 0) && char.IsLetterOrDigit(Text[forward ? at : at - 1]) == letter;
    }

    int After(int at) => at >= Text.Length ? at : at + StringInfo.GetNextTextElementLength(Text, at);

    int Before(int at)
    {
        var last = 0;
        for (var next = 0; next < at; next = After(next)) last = next;
        return last;
    }
}
