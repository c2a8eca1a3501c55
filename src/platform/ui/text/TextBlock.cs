using System.Text;

namespace Tovix.Platform;

/// <summary>Text broken into lines, with the advance of every character. Lengths are in canvas units.</summary>
sealed class TextBlock
{
    public const float LineHeight = 1.2f;
    const string Closing = "，。、；：？！）》」』】〕”’…·,.;:?!)]}%°";
    const string Opening = "（《「『【〔“‘([{";
    const string BreaksAfter = " /_-";

    /// <summary>The range from Start to End includes trailing spaces, but Width does not.</summary>
    public readonly record struct Line(int Start, int End, float Width);

    readonly List<Line> lines = [];
    readonly List<Line> trial = [];
    float[] advances = [];   // In fractions of the font size; 0 for the low half of a surrogate pair.
    bool splitsWord;

    public string Text { get; private set; } = "";
    public float Size { get; private set; }
    public IReadOnlyList<Line> Lines => lines;
    public float Height => lines.Count * Size * LineHeight;

    public float Width
    {
        get
        {
            var width = 0f;
            foreach (var line in lines) width = Math.Max(width, line.Width);
            return width;
        }
    }

    public float Advance(int index) => advances[index] * Size;

    /// <summary>The distance from the start of the line to a character.</summary>
    public float Offset(Line line, int index)
    {
        var sum = 0f;
        for (var i = line.Start; i < index; i++) sum += advances[i];
        return sum * Size;
    }

    /// <summary>Breaks the text into as few lines as fit the width, and balances their lengths.</summary>
    public void Wrap(string text, float size, float width)
    {
        Measure(text);
        Size = size;
        splitsWord = Break(lines, width / size);
        if (lines.Count < 2 || text.Contains('\n')) return;
        // Binary search for the smallest width that needs no extra line.
        var low = 0f;
        var high = width / size;
        for (var i = 0; i < 12; i++)
        {
            var middle = (low + high) / 2;
            var breaksWord = Break(trial, middle) && !splitsWord;
            if (breaksWord || trial.Count > lines.Count || trial.Exists(l => l.Width > (middle + 1e-3f) * size)) low = middle;
            else high = middle;
        }
        Break(lines, high);
    }

    /// <summary>
    /// Uses the largest whole font size at which the text fits, if possible without splitting a word or a number. If even the smallest is
    /// too large, truncates with "…".
    /// </summary>
    public void Fit(string text, float min, float max, float width, float height)
    {
        if (!TryFit(text, min, max, width, height, maySplit: false) && !TryFit(text, min, max, width, height, maySplit: true))
            Shorten(text, min, width, height);
    }

    bool TryFit(string text, float min, float max, float width, float height, bool maySplit)
    {
        for (var size = max; ; size--)
        {
            Wrap(text, Math.Max(size, min), width);
            if (Fits(width, height) && (maySplit || !splitsWord)) return true;
            if (size <= min) return false;
        }
    }

    bool Fits(float width, float height) => Height <= height + 0.01f && Width <= width + 0.01f;

    void Shorten(string text, float size, float width, float height)
    {
        var low = 0;
        var high = text.Length;
        while (low < high)
        {
            var middle = (low + high + 1) / 2;
            Wrap(Cut(text, middle), size, width);
            if (Fits(width, Math.Max(height, size * LineHeight))) low = middle;
            else high = middle - 1;
        }
        Wrap(Cut(text, low), size, width);
    }

    static string Cut(string text, int length)
    {
        if (length > 0 && char.IsHighSurrogate(text[length - 1])) length--;
        return text[..length].TrimEnd() + "…";
    }

    void Measure(string text)
    {
        if (Text == text && advances.Length >= text.Length) return;
        Text = text;
        if (advances.Length < text.Length) advances = new float[Math.Max(16, text.Length * 2)];
        for (var i = 0; i < text.Length; i++)
        {
            if (text[i] is '\n' or '\r')
            {
                advances[i] = 0;
                continue;
            }
            Rune.DecodeFromUtf16(text.AsSpan(i), out var rune, out var length);
            advances[i] = Fonts.Of(rune.Value).Advance;
            if (length == 2) advances[++i] = 0;
        }
    }

    /// <summary>Returns true if a word had to be split.</summary>
    bool Break(List<Line> into, float width)
    {
        into.Clear();
        var start = 0;
        var splits = false;
        while (start <= Text.Length)
        {
            var stop = Text.IndexOf('\n', start);
            if (stop < 0) stop = Text.Length;
            splits |= BreakParagraph(into, start, stop, width + 1e-3f);
            start = stop + 1;
        }
        return splits;
    }

    bool BreakParagraph(List<Line> into, int start, int stop, float width)
    {
        for (var splits = false; ;)
        {
            var sum = 0f;
            var trimmedWidth = 0f;
            var breakIndex = -1;
            var at = start;
            var widthAtBreak = 0f;
            for (; at < stop; at++)
            {
                if (at > start && MayBreak(at))
                {
                    breakIndex = at;
                    widthAtBreak = trimmedWidth;
                }
                sum += advances[at];
                if (Text[at] == ' ') continue;   // Trailing spaces may overflow the line.
                if (sum > width && at > start) break;
                trimmedWidth = sum;
            }
            if (at >= stop)
            {
                into.Add(new(start, stop, trimmedWidth * Size));
                return splits;
            }
            // Split a word only if it is too wide for a line of its own.
            if (breakIndex < 0)
            {
                if (char.IsLowSurrogate(Text[at])) at--;
                breakIndex = Math.Max(at, start + 1);
                widthAtBreak = trimmedWidth;
                splits = true;
            }
            into.Add(new(start, breakIndex, widthAtBreak * Size));
            start = breakIndex;
        }
    }

    bool MayBreak(int at)
    {
        var before = Text[at - 1];
        var after = Text[at];
        if (Closing.Contains(after) || Opening.Contains(before) || after == ' ' || char.IsLowSurrogate(after)) return false;
        if (before == '-' && char.IsAsciiDigit(after)) return false;   // a minus sign
        return BreaksAfter.Contains(before) || IsHan(before) || IsHan(after);
    }

    static bool IsHan(char c) =>
        c is >= '\u2E80' and <= '\u9FFF' or >= '\uF900' and <= '\uFAFF' or >= '\uFF00' and <= '\uFFEF' or >= '\uD840' and <= '\uD8FF'
        || Closing.Contains(c) && c > '\u2000';
}
