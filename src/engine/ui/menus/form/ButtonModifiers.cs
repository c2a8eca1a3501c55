namespace RuruzAdi;

/// <summary>Completes the buttons that <see cref="Menu"/> creates: <c>Toggle("开关", isOn).Posts(evtKey, "阴影开关")</c>.</summary>
public static class ButtonModifiers
{
    /// <summary>The button posts the key with its label as the parameter.</summary>
    public static ButtonParams Posts(this ButtonParams button, ClickKey<string> key) => button.Posts(key, button.name!);

    public static ButtonParams Posts<T>(this ButtonParams button, ClickKey<T> key, T parameter) where T : notnull =>
        button with { newEvent = key.Event, eventParms = parameter };

    /// <summary>The button posts the key without a parameter.</summary>
    public static ButtonParams Posts(this ButtonParams button, EventKey<bool> key) => button with { newEvent = key, eventParms = null };

    /// <summary>The button is shown but cannot be used.</summary>
    public static ButtonParams Disabled(this ButtonParams button, bool when = true) =>
        when ? button with { beginState = ButtonState.Disable } : button;

    /// <summary>Nothing comes of the button yet. It keeps its state, but looks and acts like a disabled one.</summary>
    public static ButtonParams WithoutEffect(this ButtonParams button) => button with { hasNoEffect = true };

    /// <summary>The button stands for what is in use, and is highlighted.</summary>
    public static ButtonParams InUse(this ButtonParams button, bool when) =>
        when ? button with { beginState = ButtonState.Selected } : button;

    /// <summary>The button starts in <see cref="ButtonState.Enable"/>, which looks and acts like being unselected.</summary>
    public static ButtonParams Enabled(this ButtonParams button) => button with { beginState = ButtonState.Enable };

    /// <summary>The button uses one of the look sets in <see cref="ButtonDefines"/>.</summary>
    public static ButtonParams Styled(this ButtonParams button, ButtonView[] looks) => button with { buttonViews = looks };
}
