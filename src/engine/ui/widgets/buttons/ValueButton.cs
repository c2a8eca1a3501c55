/*
 * Keeps the number in curValue beside the text that TypedButton shows; dragging and typing both go
 * through OnChangeValue, which updates the two and posts, while a caption set from code posts
 * nothing.
 */
using System.Globalization;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>An integer from 0 to 100; dragging by 10 pixels changes it by 1.</summary>
public sealed class ValueButton(SceneObject item) : TypedButton(item, ButtonView.InputValue)
{
    const int Max = 100;
    const int PixelsPerStep = 10;
    int curValue;
    int valueAtPress;

    internal override void OnCaptionChanged(string caption)
    {
        base.OnCaptionChanged(caption);
        if (Parse(caption) is { } value) curValue = value;
    }

    public override void OnPressBegin(PointerEvent e)
    {
        base.OnPressBegin(e);
        valueAtPress = curValue;
    }

    /// <summary>
    /// The cast and the integer division both round toward zero: from 50, a drag of 37 pixels gives
    /// 53 and one of -9 leaves 50.
    /// </summary>
    public override void OnPress(PointerEvent e)
    {
        if (curState != ButtonState.Pressing) return;
        // Measured from the press, because the movement in a single frame is often less than one step.
        OnChangeValue(Math.Clamp(valueAtPress + (int)(e.Position.X - e.PressPosition.X) / PixelsPerStep, 0, Max));
    }

    protected override void OnEndEdit(string typed)
    {
        // A number outside the range is refused, not clamped: 150 shows the tip, and the last line
        // brings the old value back.
        if (Parse(typed) is { } value) OnChangeValue(value);
        else if (typed != "") RangeTip.Show(0, Max);
        ValueText = TextOf(curValue);
    }

    void OnChangeValue(int value)
    {
        if (value == curValue) return;
        curValue = value;
        ValueText = TextOf(value);
        PostValue(value);
    }

    static int? Parse(string text) =>
        int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var value) && value is >= 0 and <= Max
            ? value
            : null;
}
