using System.Globalization;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A decimal value; dragging by 100 pixels changes it by 1. Its name is "initial/min/max".</summary>
public sealed class InputButton(SceneObject item) : NumberPairButton(item)
{
    const float PixelsPerUnit = 100;
    float valueAtPress;

    public override void OnPressBegin(PointerEvent e)
    {
        base.OnPressBegin(e);
        valueAtPress = Text.Number(ValueText) ?? 0;
    }

    public override void OnPress(PointerEvent e)
    {
        var distance = e.Position.X - e.PressPosition.X;
        // A tap must not reformat the text.
        if (curState != ButtonState.Pressing || distance == 0 && valueAtPress == (Text.Number(ValueText) ?? 0)) return;
        OnChangeValue(Clamp(valueAtPress + distance / PixelsPerUnit).ToString("0.00", CultureInfo.InvariantCulture));
    }

    protected override void OnEndEdit(string typed)
    {
        if (Text.Number(typed) is { } value)
        {
            var bounded = Clamp(value);
            if (value != bounded) RangeTip.Show(Math.Min(First, Second), Math.Max(First, Second));
            OnChangeValue(bounded == value ? typed : TextOf(bounded));
        }
        else PostValue(typed);   // the listener asks for a number
        RestoreText();
    }

    // Equal bounds mean that the value is unbounded.
    float Clamp(float value) =>
        First == Second ? value : Math.Clamp(value, Math.Min(First, Second), Math.Max(First, Second));

    void OnChangeValue(string text)
    {
        if (text == ValueText) return;
        ValueText = text;
        PostValue(text);
    }
}
