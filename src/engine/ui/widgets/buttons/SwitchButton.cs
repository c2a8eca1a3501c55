using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// Switches between two numbers by a quick flick to the left or right. A typed number snaps to the nearer of the two.
/// Its name is "initial/first/second".
/// </summary>
public sealed class SwitchButton(SceneObject item) : TypedButton(item, ButtonView.InputFloat)
{
    const float FlickPx = 10;   // Minimum movement within one frame.
    float value1;
    float value2;
    float beginX;
    bool isFirst = true;

    public override void SwitchState(ButtonState state)
    {
        if (isFirst)
        {
            isFirst = false;
            if (names.Length > 0) ValueText = names[0];
            if (names.Length > 2)
            {
                value1 = Text.Number(names[1]) ?? 0;
                value2 = Text.Number(names[2]) ?? 0;
            }
        }
        base.SwitchState(state);
    }

    public override void OnPressBegin(PointerEvent e)
    {
        base.OnPressBegin(e);
        beginX = e.Position.X;
    }

    public override void OnPress(PointerEvent e)
    {
        if (curState != ButtonState.Pressing) return;
        var distance = e.Position.X - beginX;
        beginX = e.Position.X;
        if (distance < -FlickPx) Choose(value1);
        else if (distance > FlickPx) Choose(value2);
    }

    protected override void OnEndEdit(string typed)
    {
        if (Text.Number(typed) is { } number) Choose(number);
        else RestoreText();
    }

    void Choose(float number)
    {
        ValueText = TextOf(number < (value1 + value2) / 2 ? value1 : value2);
        PostValue(ValueText);
    }
}
