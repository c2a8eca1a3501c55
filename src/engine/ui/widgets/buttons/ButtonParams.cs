namespace RuruzAdi;

/// <summary>Selects a button's behaviour.</summary>
public enum ButtonType
{
    /// <summary>In a refresh, keeps the current type.</summary>
    None,
    SingleButton,
    /// <summary>An integer from 0 to 100, set by dragging or typing.</summary>
    ValueButton,
    /// <summary>A decimal number, set by dragging or typing. Its name is "initial/min/max".</summary>
    InputButton,
    SmallButton,
    /// <summary>A radio button: at most one in its row is on.</summary>
    GroupToggle,
    /// <summary>A radio button that cannot be turned off by clicking it again.</summary>
    GroupToggle2,
    /// <summary>An independent on/off toggle.</summary>
    SingleToggle,
    /// <summary>A radio button that shows a dot while it is on. Used for the top level of the main menus.</summary>
    ExtendToggle,
    /// <summary>An invisible spacer.</summary>
    EmptyButton,
    /// <summary>One of two numbers, chosen by flicking or typing. Its name is "initial/first/second".</summary>
    SwitchButton,
}

public enum ButtonState
{
    /// <summary>In a refresh, keeps the current state.</summary>
    None,
    Enable,
    Disable,
    Pressing,
    Selected,
    UnSelected,
    Input,
}

/// <summary>The description of one menu button.</summary>
/// <param name="name">The caption and lookup key. A toggle can have one caption per state: "off/on/disabled".</param>
/// <param name="type">The behaviour.</param>
/// <param name="beginState">The initial state.</param>
/// <param name="buttonViews">The styles for the disabled, off and on states; null for the defaults.</param>
/// <param name="newEvent">Posted on use, with the new state or value and the parameter.</param>
/// <param name="eventParms">The event's second argument; if null, it is posted with the state alone.</param>
/// <param name="hasNoEffect">Nothing would come of a click yet, so the button ignores it, and its caption is dim.</param>
public record struct ButtonParams(string? name, ButtonType type = ButtonType.None, ButtonState beginState = ButtonState.None,
    ButtonView[]? buttonViews = null, IWidgetKey? newEvent = null, object? eventParms = null, bool hasNoEffect = false);
