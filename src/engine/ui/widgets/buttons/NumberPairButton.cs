using Tovix.Platform;

namespace RuruzAdi;

/// <summary>A decimal button whose name is "initial/first/second": its starting value and two numbers that restrict it.</summary>
public abstract class NumberPairButton(SceneObject item) : TypedButton(item, ButtonView.InputFloat)
{
    bool hasReadName;

    protected float First { get; private set; }
    protected float Second { get; private set; }

    public override void SwitchState(ButtonState state)
    {
        if (!hasReadName) ReadName();
        base.SwitchState(state);
    }

    void ReadName()
    {
        hasReadName = true;
        if (names.Length > 0) ValueText = names[0];
        if (names.Length < 3) return;
        First = Text.Number(names[1]) ?? 0;
        Second = Text.Number(names[2]) ?? 0;
    }
}
