using System.Globalization;

namespace RuruzAdi;

// The vocabulary in which rows are written. ButtonModifiers adds keys, parameters and states.
public abstract partial class Menu
{
    /// <summary>Opens the next row while it is on. Only one branch or choice of a row is on at a time.</summary>
    public static ButtonParams Branch(string label, bool isOn = false) => new(label, ButtonType.ExtendToggle, StateOf(isOn));

    /// <summary>An independent switch. A label "off/on" gives each state its own caption.</summary>
    public static ButtonParams Toggle(string label, bool isOn = false) => new(label, ButtonType.SingleToggle, StateOf(isOn));

    /// <summary>One of several alternatives. Tapping the selected one leaves none selected.</summary>
    public static ButtonParams Choice(string label, bool isOn = false) => new(label, ButtonType.GroupToggle, StateOf(isOn));

    /// <summary>One of several alternatives, of which one always stays selected.</summary>
    public static ButtonParams Radio(string label, bool isOn = false) => new(label, ButtonType.GroupToggle2, StateOf(isOn));

    /// <summary>A choice in a list of things, such as cameras or poses.</summary>
    public static ButtonParams ListItem(string label, bool isOn = false) =>
        Choice(Unsplit(label), isOn).Styled(ButtonDefines.buttonViewSmallFont);

    /// <summary>The caption of something that has a name of its own, which a slash in it does not split.</summary>
    protected static string Unsplit(string name) => name.Replace('/', '／');

    /// <summary>Acts once for each tap.</summary>
    public static ButtonParams Push(string label) => new(label, ButtonType.SingleButton, ButtonState.UnSelected);

    /// <summary>A push button in the style of a list item.</summary>
    public static ButtonParams SmallPush(string label) => new(label, ButtonType.SmallButton, ButtonState.UnSelected);

    /// <summary>An integer from 0 to 100 that is dragged or typed. The value is rounded for display.</summary>
    public static ButtonParams Value<T>(float value, ValueKey<T> key, T parameter) where T : notnull =>
        Value(value) with { newEvent = key.Event, eventParms = parameter };

    /// <summary>An integer from 0 to 100 that is posted without a parameter, or not at all if there is no key.</summary>
    public static ButtonParams Value(float value, EventKey<int>? key = null) =>
        new(Format(MathF.Round(value)), ButtonType.ValueButton, ButtonState.Enable, newEvent: key);

    /// <summary>A decimal number without bounds that is dragged or typed.</summary>
    public static ButtonParams Number<T>(float value, NumberKey<T> key, T parameter) where T : notnull =>
        new(Format(value), ButtonType.InputButton, ButtonState.Enable, newEvent: key.Event, eventParms: parameter);

    /// <summary>A decimal number within bounds that is dragged or typed.</summary>
    public static ButtonParams Number<T>(float value, float min, float max, NumberKey<T> key, T parameter) where T : notnull =>
        Number(value, key, parameter) with { name = $"{Format(value)}/{Format(min)}/{Format(max)}" };

    /// <summary>Shows 0 or 1 and switches between them by a flick or by typing.</summary>
    public static ButtonParams ZeroOrOne<T>(bool isOne, NumberKey<T> key, T parameter) where T : notnull =>
        Number(isOne ? 1 : 0, 0, 1, key, parameter) with { type = ButtonType.SwitchButton };

    /// <summary>A row in which every button that has no key of its own posts <paramref name="key"/> with its label.</summary>
    public static ButtonParams[] Row(ClickKey<string> key, params IEnumerable<ButtonParams> buttons) =>
        [.. buttons.Select(button => button.newEvent == null ? button.Posts(key) : button)];

    /// <summary>A row in which every button posts <paramref name="key"/> with its label appended to a path, such as "显示_".</summary>
    public static ButtonParams[] RowBelow(string path, ClickKey<string> key, params IEnumerable<ButtonParams> buttons) =>
        [.. buttons.Select(button => button.Posts(key, path + button.name))];

    /// <summary>A combiner with a title and exactly three buttons.</summary>
    public static BaseButtonCombine Triple(string title, params ButtonParams[] buttons) => TripleButton.Create(title, 0, buttons);

    /// <summary>A combiner with a title and any number of buttons. Its choices exclude only each other.</summary>
    public static BaseButtonCombine Titled(string title, params ButtonParams[] buttons) => GroupButton.Create(title, buttons);

    /// <summary>A combiner without a title. Its choices exclude only each other.</summary>
    public static BaseButtonCombine Many(params ButtonParams[] buttons) => ManyButton.Create(buttons);

    /// <summary>A combiner that shows the name of a bound object between two buttons.</summary>
    public static BaseButtonCombine Binding(ButtonParams bind, ButtonParams unbind, string boundName) =>
        BindingButton.Create(0, bind, unbind, boundName);

    /// <summary>A combiner that only shows a text.</summary>
    public static BaseButtonCombine Caption(string text) => TextField.Create(text);

    /// <summary>A combiner with a title, a text field that posts every change, and a button.</summary>
    public static BaseButtonCombine TextBox<T>(
        string title, string text, TextKey<T> key, T parameter, ButtonParams button, bool isEditable = true) where T : notnull =>
        TextArea.Create(title, text, button, isEditable, [key.Event], [parameter]);

    /// <summary>A node's name without the endings that all figures and props share; a cell may have room for nothing else.</summary>
    public static string NodeLabel(string name) => name.Replace("(Clone)", "").Replace("_parent", "");

    public static ButtonState StateOf(bool isOn) => isOn ? ButtonState.Selected : ButtonState.UnSelected;

    // Adding zero turns a negative zero, which would be shown as "-0", into a positive one.
    static string Format(float value) => (value + 0f).ToString("G7", CultureInfo.InvariantCulture);
}
