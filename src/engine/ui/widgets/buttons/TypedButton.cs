using System.Globalization;
using Tovix.Platform;
using Tovix3.Native;

namespace RuruzAdi;

/// <summary>
/// A button whose number is changed by dragging sideways or typing. Only changes by the user are posted, and typed ones only
/// when editing ends.
/// </summary>
public abstract class TypedButton : BaseButton
{
    readonly ButtonView look;
    readonly TextInput inputField;

    protected TypedButton(SceneObject item, ButtonView look) : base(item)
    {
        this.look = look;
        inputField = view.inputField;
        inputField.Ended += OnEditEnded;
        view.SetFontSizeFor(value: true);
        view.SwitchView(look);   // Also enables the text input.
    }

    public override bool KeepsDrag => true;

    /// <summary>The value as text. Setting it updates the display and posts nothing.</summary>
    protected string ValueText
    {
        get;
        set
        {
            field = value;
            RestoreText();
        }
    } = "";

    /// <summary>Replaces whatever the user has typed with the current value.</summary>
    protected void RestoreText()
    {
        // A listener may have refreshed the row, and then the field shows the value of the behaviour that replaced this one.
        if (!IsDetached) inputField.SetSilently(ValueText);
    }

    void OnEditEnded(string typed)
    {
        if (typed != ValueText) OnEndEdit(typed);
        EngineChangeCom.Get.Report();   // the value may have changed meanwhile
    }

    /// <summary>Called when editing ends with a text that differs from the current value.</summary>
    protected abstract void OnEndEdit(string typed);

    internal override void OnCaptionChanged(string caption) => ValueText = caption;

    public override void OnPressBegin(PointerEvent e)
    {
        if (curState == ButtonState.Disable) return;
        SwitchState(ButtonState.Pressing);
        Disable();   // A drag must not start editing.
    }

    public override void OnPressEnd()
    {
        if (curState != ButtonState.Disable) SwitchState(ButtonState.Input);
    }

    public override void Enable() => inputField.Enabled = true;
    public override void Disable() => inputField.Enabled = false;

    public override void SwitchState(ButtonState state)
    {
        base.SwitchState(state);
        switch (state)
        {
            case ButtonState.Enable or ButtonState.Input:
                view.SwitchView(look);
                break;
            case ButtonState.Disable:
                Disable();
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
        inputField.Ended -= OnEditEnded;
        Disable();
        view.SetFontSizeFor(value: false);
    }

    protected static string TextOf(float value) => value.ToString(CultureInfo.InvariantCulture);
}
