using System.Text;

namespace Tovix.Platform;

/// <summary>Text broken into lines, with the advance of every character. Lengths in units.</summary>
sealed class TextBlock
{
    public const float LineHeight = 1.2f;
    const string Closing = "，。、；：？！）》」』】〕”’…·,.;:?!)]}%°", Opening = "（《「『【〔“‘([{", BreaksAfter = " /_-";

    /// <summary>The characters from Start to End, those that hang over as spaces included; Width leaves these out.</summary>
    public readonly record struct Line(int Start, int End, float Width);

    readonly List<Line> lines = [], trial = [];
    float[] advances = [];   // in parts of the size; 0 for the second half of a pair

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

    /// <summary>From the line's start to a character.</summary>
    public float Offset(Line line, int index)
    {
        var sum = 0f;
        for (var i = line.Start; i < index; i++) sum += advances[i];
        return sum * Size;
    }

    /// <summary>The fewest lines that fit the width, of even length.</summary>
    public void Lay(string text, float size, float width)
    {
        Measure(text);
        Size = size;
        var splits = Break(lines, width / size);
        if (lines.Count < 2 || text.Contains('\n')) return;
        // The smallest width that needs no further line.
        var (low, high) = (0f, width / size);
        for (var i = 0; i < 12; i++)
        {
            var middle = (low + high) / 2;
            if (Break(trial, middle) && !splits || trial.Count > lines.Count || trial.Exists(l => l.Width > (middle + 1e-3f) * size)) low = middle;
            else high = middle;
        }
        Break(lines, high);
    }

    /// <summary>The largest whole size at which all fits; what is too long at the smallest ends in "…".</summary>
    public void Fit(string text, float min, float max, float width, float height)
    {
        for (var size = max; size > min; size--)
        {
            Lay(text, size, width);
            if (Fits(width, height)) return;
        }
        Lay(text, min, width);
        if (!Fits(width, height)) Shorten(text, min, width, height);
    }

    bool Fits(float width, float height) => Height <= height + 0.01f && Width <= width + 0.01f;

    void Shorten(string text, float size, float width, float height)
    {
        var (low, high) = (0, text.Length);
        while (low < high)
        {
            var middle = (low + high + 1) / 2;
            Lay(Cut(text, middle), size, width);
            if (Fits(width, Math.Max(height, size * LineHeight))) low = middle;
            else high = middle - 1;
        }
        Lay(Cut(text, low), size, width);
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
            if (text[i] is '\n' or '\r') { advances[i] = 0; continue; }
            Rune.DecodeFromUtf16(text.AsSpan(i), out var rune, out var length);
            advances[i] = Fonts.Of(rune.Value).Advance;
            if (length == 2) advances[++i] = 0;
        }
    }

    /// <summary>True when a word had to be broken.</summary>
    bool Break(List<Line> into, float width)
    {
        into.Clear();
        var (start, splits) = (0, false);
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
            var (sum, solid, possible, at) = (0f, 0f, -1, start);
            var widthThere = 0f;
            for (; at < stop; at++)
            {
                if (at > start && MayBreak(at)) (possible, widthThere) = (at, solid);
                sum += advances[at];
                if (Text[at] == ' ') continue;   // spaces hang over the edge
                if (sum > width && at > start) break;
                solid = sum;
            }
            if (at >= stop) { into.Add(new(start, stop, solid * Size)); return splits; }
            // Inside a word only when it alone is too wide.
            if (possible < 0)
            {
                if (char.IsLowSurrogate(Text[at])) at--;
                (possible, widthThere, splits) = (Math.Max(at, start + 1), solid, true);
            }
            into.Add(new(start, possible, widthThere * Size));
            start = possible;
        }
    }

    bool MayBreak(int at)
    {
        var (before, after) = (Text[at - 1], Text[at]);
        if (Closing.Contains(after) || Opening.Contains(before) || after == ' ' || char.IsLowSurrogate(after)) return false;
        return BreaksAfter.Contains(before) || IsHan(before) || IsHan(after);
    }

    static bool IsHan(char c) => c is >= '\u2E80' and <= '\u9FFF' or >= '\uF900' and <= '\uFAFF' or >= '\uFF00' and <= '\uFFEF' or >= '\uD840' and <= '\uD8FF' || Closing.Contains(c) && c > '\u2000';
}
