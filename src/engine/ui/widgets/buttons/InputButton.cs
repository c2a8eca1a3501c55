using System.Globalization;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A decimal number; a hundred pixels of dragging are one. "1/0/1" starts at 1 and stays between 0 and 1.</summary>
public sealed class InputButton(SceneObject item) : TypedButton(item, ButtonView.InputFloat)
{
    const float PixelsPerUnit = 100;
    float minValue, maxValue, atPress;
    bool isFirst = true;

    public override void SwitchState(ButtonState state)
    {
        if (isFirst)
        {
            isFirst = false;
            if (names.Length > 0) Shown = names[0];
            if (names.Length > 2) (minValue, maxValue) = (Text.Number(names[1]) ?? 0, Text.Number(names[2]) ?? 0);
        }
        base.SwitchState(state);
    }

    public override void OnPressBegin(PointerEvent e)
    {
        base.OnPressBegin(e);
        atPress = Text.Number(Shown) ?? 0;
    }

    public override void OnPress(PointerEvent e)
    {
        var way = e.Position.X - e.PressPosition.X;
        if (curState != ButtonState.Pressing || way == 0 && atPress == (Text.Number(Shown) ?? 0)) return;   // a tap leaves the text as it is
        Change(Bounded(atPress + way / PixelsPerUnit).ToString("0.00", CultureInfo.InvariantCulture));
    }

    protected override void OnEndEdit(string typed)
    {
        var value = Text.Number(typed);
        var bounded = Bounded(value ?? 0);
        Change(bounded == value ? typed : TextOf(bounded));
        Shown = Shown;
    }

    // Equal bounds are none.
    float Bounded(float value) => minValue == maxValue ? value : Math.Clamp(value, Math.Min(minValue, maxValue), Math.Max(minValue, maxValue));

    void Change(string text)
    {
        if (text == Shown) return;
        Shown = text;
        PostValue(text);
    }
}
