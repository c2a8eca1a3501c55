using System.Globalization;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A whole number from 0 to 100; ten pixels of dragging are one.</summary>
public sealed class ValueButton(SceneObject item) : TypedButton(item, ButtonView.InputValue)
{
    const int Max = 100, PixelsPerStep = 10;
    int curValue, atPress;

    internal override void Renamed(string caption)
    {
        base.Renamed(caption);
        if (Parse(caption) is { } value) curValue = value;
    }

    public override void OnPressBegin(PointerEvent e)
    {
        base.OnPressBegin(e);
        atPress = curValue;
    }

    public override void OnPress(PointerEvent e)
    {
        if (curState != ButtonState.Pressing) return;
        // The way since the press: single frames move by less than a step.
        Change(Math.Clamp(atPress + (int)(e.Position.X - e.PressPosition.X) / PixelsPerStep, 0, Max));
    }

    protected override void OnEndEdit(string typed)
    {
        if (Parse(typed) is { } value) Change(value);
        Shown = TextOf(curValue);
    }

    void Change(int value)
    {
        if (value == curValue) return;
        curValue = value;
        Shown = TextOf(value);
        PostValue(value);
    }

    static int? Parse(string text) =>
        int.TryParse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var value) && value is >= 0 and <= Max ? value : null;
}
