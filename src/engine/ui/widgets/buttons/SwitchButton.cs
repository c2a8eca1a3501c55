using Tovix.Platform;

namespace RuruzAdi;

/// <summary>One of two numbers, by a quick flick to the left or right, or by typing something nearer to it: "0/0/1".</summary>
public sealed class SwitchButton(SceneObject item) : TypedButton(item, ButtonView.InputFloat)
{
    const float FlickPx = 10;   // within one frame
    float value1, value2, beginX;
    bool isFirst = true;

    public override void SwitchState(ButtonState state)
    {
        if (isFirst)
        {
            isFirst = false;
            if (names.Length > 0) Shown = names[0];
            if (names.Length > 2) (value1, value2) = (Text.Number(names[1]) ?? 0, Text.Number(names[2]) ?? 0);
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
        var way = e.Position.X - beginX;
        beginX = e.Position.X;
        if (way < -FlickPx) Choose(value1);
        else if (way > FlickPx) Choose(value2);
    }

    protected override void OnEndEdit(string typed)
    {
        if (Text.Number(typed) is { } number) Choose(number);
        else Shown = Shown;
    }

    void Choose(float number)
    {
        Shown = TextOf(number < (value1 + value2) / 2 ? value1 : value2);
        PostValue(Shown);
    }
}
