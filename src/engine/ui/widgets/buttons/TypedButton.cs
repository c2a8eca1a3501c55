using System.Globalization;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// Shows a number that is dragged sideways or typed. Only what the user does is posted; a typed number counts when its
/// editing ends.
/// </summary>
public abstract class TypedButton : BaseButton
{
    readonly ButtonView look;
    readonly TextInput inputField;

    protected TypedButton(SceneObject item, ButtonView look) : base(item)
    {
        this.look = look;
        inputField = view.inputField;
        inputField.Ended += Take;
        view.SizeFor(value: true);
        view.SwitchView(look);   // it also opens the field
    }

    public override bool KeepsDrag => true;

    /// <summary>The text that stands for the value, written without a word to anybody.</summary>
    protected string Shown
    {
        get;
        set
        {
            field = value;
            inputField.SetSilently(value);
        }
    } = "";

    void Take(string typed)
    {
        if (typed != Shown) OnEndEdit(typed);
    }

    /// <summary>The user has typed something else.</summary>
    protected abstract void OnEndEdit(string typed);

    internal override void Renamed(string caption) => Shown = caption;

    public override void OnPressBegin(PointerEvent e)
    {
        if (curState == ButtonState.Disable) return;
        SwitchState(ButtonState.Pressing);
        inputField.Enabled = false;   // a drag must not open it
    }

    public override void OnPressEnd()
    {
        if (curState != ButtonState.Disable) SwitchState(ButtonState.Input);
    }

    public override void SwitchState(ButtonState state)
    {
        base.SwitchState(state);
        switch (state)
        {
            case ButtonState.Enable or ButtonState.Input:
                view.SwitchView(look);
                break;
            case ButtonState.Disable:
                inputField.Enabled = false;
                view.SwitchView(ButtonView.Disable);
                break;
            case ButtonState.Pressing:
                view.SwitchView(ButtonView.Pressed);
                break;
        }
    }

    public override void Clear()
    {
        base.Clear();
        inputField.Ended -= Take;
        inputField.Enabled = false;
        view.SizeFor(value: false);
    }

    protected static string TextOf(float value) => value.ToString(CultureInfo.InvariantCulture);
}
