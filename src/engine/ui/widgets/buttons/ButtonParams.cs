namespace RuruzAdi;

/// <summary>What a button does.</summary>
public enum ButtonType
{
    /// <summary>In a refresh: stays what it is.</summary>
    None,
    SingleButton,
    /// <summary>A whole number from 0 to 100, dragged or typed.</summary>
    ValueButton,
    /// <summary>A decimal number, dragged or typed; "1/0/1" starts at 1 and stays between 0 and 1.</summary>
    InputButton,
    SmallButton,
    /// <summary>One choice of its row.</summary>
    GroupToggle,
    /// <summary>The same, and one of the row is always on.</summary>
    GroupToggle2,
    /// <summary>A switch of its own.</summary>
    SingleToggle,
    /// <summary>One choice of its row, marked by a dot; the roots of the main menus.</summary>
    ExtendToggle,
    /// <summary>Keeps a place free.</summary>
    EmptyButton,
    /// <summary>One of two numbers, by a flick or typed: "0/0/1".</summary>
    SwitchButton,
}

public enum ButtonState
{
    /// <summary>In a refresh: stays as it is.</summary>
    None,
    Enable,
    Disable,
    Pressing,
    Selected,
    UnSelected,
    Input,
}

/// <summary>One button of a menu row.</summary>
/// <param name="name">Caption and name; "off/on/disabled" gives toggles a caption for each state. Rows find it by the whole name.</param>
/// <param name="type">What it does.</param>
/// <param name="beginState">How it starts.</param>
/// <param name="buttonViews">Its looks when disabled, off and on; null: those of its type.</param>
/// <param name="newEvent">Posted when it is used, with its new state or value and the parameter.</param>
/// <param name="eventParms">Null: the event goes out with the state alone.</param>
public record struct ButtonParams(string? name, ButtonType type = ButtonType.None, ButtonState beginState = ButtonState.None,
    ButtonView[]? buttonViews = null, IWidgetKey? newEvent = null, object? eventParms = null);
