using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// Switches between two numbers by a quick flick to the left or right. A typed number snaps to the nearer of the two.
/// Its name is "initial/first/second".
/// </summary>
public sealed class SwitchButton(SceneObject item) : NumberPairButton(item)
{
    const float FlickPx = 10;   // Minimum movement within one frame.
    float beginX;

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
        if (distance < -FlickPx) Choose(First);
        else if (distance > FlickPx) Choose(Second);
    }

    protected override void OnEndEdit(string typed)
    {
        if (Text.Number(typed) is { } number) Choose(number);
        else RestoreText();
    }

    void Choose(float number)
    {
        ValueText = TextOf(number < (First + Second) / 2 ? First : Second);
        PostValue(ValueText);
    }
}
