using System.Globalization;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A decimal value; dragging by 100 pixels changes it by 1. Its name is "initial/min/max".</summary>
public sealed class InputButton(SceneObject item) : TypedButton(item, ButtonView.InputFloat)
{
    const float PixelsPerUnit = 100;
    float minValue;
    float maxValue;
    float valueAtPress;
    bool isFirst = true;

    public override void SwitchState(ButtonState state)
    {
        if (isFirst)
        {
            isFirst = false;
            if (names.Length > 0) ValueText = names[0];
            if (names.Length > 2)
            {
                minValue = Text.Number(names[1]) ?? 0;
                maxValue = Text.Number(names[2]) ?? 0;
            }
        }
        base.SwitchState(state);
    }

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
        Change(Clamp(valueAtPress + distance / PixelsPerUnit).ToString("0.00", CultureInfo.InvariantCulture));
    }

    protected override void OnEndEdit(string typed)
    {
        var value = Text.Number(typed);
        var bounded = Clamp(value ?? 0);
        Change(bounded == value ? typed : TextOf(bounded));
        RestoreText();
    }

    // Equal bounds mean that the value is unbounded.
    float Clamp(float value) =>
        minValue == maxValue ? value : Math.Clamp(value, Math.Min(minValue, maxValue), Math.Max(minValue, maxValue));

    void Change(string text)
    {
        if (text == ValueText) return;
        ValueText = text;
        PostValue(text);
    }
}
