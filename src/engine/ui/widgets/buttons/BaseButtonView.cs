/*
 * Turns a ButtonView style into the colours, dot and input settings of one button. SwitchView
 * picks the style and, for the plain ones, Paint applies it; Paint reads isSpacer and IsDim at
 * that moment, so SetName and IsDim must come first. Some styles are also stored in curView, which
 * a feedback flash goes back to. The Setting style paints nothing and instead opens SetText and
 * SetBackGround to the caller.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The appearance of a menu button.</summary>
public sealed class BaseButtonView : Component
{
    /// <summary>The caption of a button that only keeps its place in the row.</summary>
    internal const string Spacer = ".";

    Routine? feedback;
    bool isSpacer;

    /// <summary>The style that is restored after the feedback flash.</summary>
    public ButtonView curView { get; private set; } = ButtonView.SelectedA;

    [Template] public Label text { get; set; } = null!;
    [Template] public TextInput inputField { get; set; } = null!;
    [Template] public Image background { get; set; } = null!;
    /// <summary>The dot that marks the root button whose row is open.</summary>
    [Template] public Image circel { get; set; } = null!;

    /// <summary>
    /// A spacer's caption becomes empty in both the label and the input field, so GetText returns
    /// "" for it and not ".".
    /// </summary>
    public void SetName(string name)
    {
        isSpacer = name == Spacer;
        if (isSpacer) name = "";
        text.Text = name;
        inputField.SetSilently(name);
    }

    public string GetText() => text.Text;

    /// <summary>Whether the caption is dim in all states. It applies from the next state on.</summary>
    internal bool IsDim { get; set; }

    public void SwitchView(ButtonView look)
    {
        switch (look)
        {
            case ButtonView.SelectedA: Paint(ButtonDefines.selectAColor); break;
            case ButtonView.SelectedB: Paint(ButtonDefines.enableColor, dot: true); break;
            // Remember makes this the style that a flash ends in. Styles without it leave curView
            // alone: SelectedA after UnSelectedA still has UnSelectedA as curView.
            case ButtonView.UnSelectedA: Remember(look).Paint(ButtonDefines.unSelectAColor); break;
            case ButtonView.UnSelectedB: Remember(look).Paint(ButtonDefines.enableColor); break;
            case ButtonView.Pressed: Paint(ButtonDefines.pressedColor); break;
            case ButtonView.Disable: Paint(ButtonDefines.disableColor, off: true); break;
            case ButtonView.DisablePurple: Paint(ButtonDefines.purpleColor, off: true); break;
            case ButtonView.Click1: Remember(look).Paint(ButtonDefines.click1Color); break;
            case ButtonView.Selected1: Remember(look).Paint(ButtonDefines.selectAColor); break;
            case ButtonView.Feedback: StartFeedBack(); break;
            // Three characters are enough for 100, the top of a ValueButton's range.
            case ButtonView.InputValue: EnableInput(TextContent.Integer, 3); break;
            case ButtonView.InputFree: EnableInput(TextContent.Free); break;
            case ButtonView.InputFloat: EnableInput(TextContent.Decimal); break;
            case ButtonView.OverViewHide: Paint(ButtonDefines.unSelectAColor, dot: true, dotColor: ButtonDefines.selectAColor); break;
            case ButtonView.OverViewShow: Paint(ButtonDefines.selectAColor, dot: true); break;
            case ButtonView.Setting: curView = look; break;
        }
    }

    /// <summary>Has an effect only in the style <see cref="ButtonView.Setting"/>.</summary>
    public void SetText(int fontSize, Vector4 color)
    {
        if (curView == ButtonView.Setting)
        {
            // The range set by SetFontSizeFor is dropped so that the fixed size applies.
            text.BestFit = null;
            text.Size = fontSize;
            text.Color = color;
        }
    }

    /// <inheritdoc cref="SetText"/>
    public void SetBackGround(Vector4 color)
    {
        if (curView == ButtonView.Setting) background.Color = color;
    }

    public void StartFeedBack()
    {
        // An earlier flash must not end the new one early: started 0.3 s before, it would repaint
        // the button after 0.2 s of the new 0.5 s.
        feedback?.Stop();
        feedback = Start(Flash());
    }

    IEnumerator<Wait> Flash()
    {
        background.Color = ButtonDefines.pressedColor;
        yield return Wait.Seconds(ButtonDefines.feedBackTime);
        SwitchView(curView);
    }

    BaseButtonView Remember(ButtonView look)
    {
        curView = look;
        return this;
    }

    void Paint(Vector4 face, bool off = false, bool dot = false, Vector4? dotColor = null)
    {
        // A spacer gets a zero colour whatever the style. The dot is set on every call, so a style
        // without one removes the dot of the style before.
        background.Color = isSpacer ? default : face;
        text.Color = off || IsDim ? ButtonDefines.disableTextColor : ButtonDefines.enableTextColor;
        circel.Color = dotColor ?? ButtonDefines.enableTextColor;
        circel.Object.Active = dot;
    }

    void EnableInput(TextContent content, int limit = 0)
    {
        Paint(ButtonDefines.enableColor);
        inputField.Enabled = true;
        inputField.Content = content;
        inputField.Limit = limit;
    }

    /// <summary>Selects the font size: values are shown larger than captions.</summary>
    internal void SetFontSizeFor(bool value) =>
        text.BestFit = (ButtonDefines.fontSize18, value ? ButtonDefines.fontSize31 : ButtonDefines.fontSize24);
}
