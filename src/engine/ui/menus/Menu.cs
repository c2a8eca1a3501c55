namespace RuruzAdi;

/// <summary>What the menus build their rows with, and how rows get onto the bars. Row 0 is the one at the window's edge.</summary>
static class Menu
{
    /// <summary>Opens the next row while it is on; one of its row at a time. Without a parameter it sends its caption.</summary>
    public static ButtonParams Opens(string name, IWidgetKey key, object? parameter = null) =>
        new(name, ButtonType.ExtendToggle, ButtonState.UnSelected, newEvent: key, eventParms: parameter ?? name);

    /// <summary>Acts at once.</summary>
    public static ButtonParams Does(string name, IWidgetKey key, object? parameter = null) =>
        new(name, ButtonType.SingleButton, ButtonState.Enable, newEvent: key, eventParms: parameter ?? name);

    /// <summary>One of a list of things, in small letters.</summary>
    public static ButtonParams Item(string name, bool isSelected, IWidgetKey key, object id) =>
        new(name, ButtonType.GroupToggle, StateOf(isSelected), ButtonDefines.buttonViewSmallFont, key, id);

    /// <summary>Shown, but not to be had.</summary>
    public static ButtonParams Off(this ButtonParams button) => button with { beginState = ButtonState.Disable };

    /// <summary>Keeps a place in the row.</summary>
    public static ButtonParams Free(IWidgetKey key) => Opens(".", key).Off();

    public static ButtonState StateOf(bool on) => on ? ButtonState.Selected : ButtonState.UnSelected;

    /// <summary>Takes the place of that row and of all beyond it.</summary>
    public static void AddTop(int row, params ButtonParams[] buttons) => EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_TOP, row, buttons);
    /// <inheritdoc cref="AddTop(int, ButtonParams[])"/>
    public static void AddTop(int row, params BaseButtonCombine[] cells) => EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_TOP, row, cells);
    /// <summary>That row and all beyond it.</summary>
    public static void RemoveTop(int row) => EventManager.Post(UIEvent.MAIN_UI_REMOVE_ROW_TOP, row);

    /// <inheritdoc cref="AddTop(int, ButtonParams[])"/>
    public static void AddBottom(int row, params ButtonParams[] buttons) => EventManager.Post(UIEvent.MAIN_UI_ADD_ROW_BOTTOM, row, buttons);
    /// <summary>Builds one row anew; those beyond it stay.</summary>
    public static void RefreshBottom(int row, params ButtonParams[] buttons) => EventManager.Post(UIEvent.MAIN_UI_REFRESH_ROW_BOTTOM, row, buttons);
    /// <inheritdoc cref="RemoveTop"/>
    public static void RemoveBottom(int row) => EventManager.Post(UIEvent.MAIN_UI_REMOVE_ROW_BOTTOM, row);

    /// <summary>Changes one button, by its whole name; what the record leaves out stays as it is.</summary>
    public static void RefreshBottomButton(int row, string button, ButtonParams change) =>
        EventManager.Post(UIEvent.MAIN_UI_REFRESH_BUTTON_BOTTOM, row, button, change);

    /// <summary>Tells the user what was taken.</summary>
    public static void Tell(object taken) => EventManager.Post(UIEvent.IMMEDIATE_COMMAND, $"点击底部关系菜单：{taken}");

    /// <summary>When the commands sent so far have acted. A second call with the same name takes the place of the first.</summary>
    public static void Afterwards(string name, Action act) => GlobalTimeCom.Get.AddTimer(name, 50, 1, _ => act());
}
