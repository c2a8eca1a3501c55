using Google.Protobuf;
using Tovix.Platform;
using Tovix3.Native;

namespace RuruzAdi;

/// <summary>
/// Base of all menus. A menu lists its handlers in its constructor, builds its rows from the current state of the engine, and
/// changes the engine by sending commands. It holds no reference to a row or a button, and lives as long as the program.
/// </summary>
public abstract partial class Menu
{
    const int CommandDelayMs = 50;

    public static MenuBar Top { get; } = MenuBar.CreateTop();
    public static MenuBar Bottom { get; } = MenuBar.CreateBottom();

    /// <summary>Handles every button that posts the key.</summary>
    protected static void On<TValue, TParameter>(MenuKey<TValue, TParameter> key, Action<TValue, TParameter> handler) =>
        key.AddListener(handler);

    /// <summary>Handles the one button that posts the key with this parameter.</summary>
    protected static void On<TValue, TParameter>(MenuKey<TValue, TParameter> key, TParameter parameter, Action<TValue> handler) =>
        key.AddListener((value, posted) =>
        {
            if (EqualityComparer<TParameter>.Default.Equals(posted, parameter)) handler(value);
        });

    /// <summary>Handles a push button, or a toggle that is switched on.</summary>
    protected static void OnTap<TParameter>(ClickKey<TParameter> key, TParameter parameter, Action handler) =>
        On(key, parameter, isOn =>
        {
            if (isOn) handler();
        });

    /// <summary>Handles a key that is posted without a parameter.</summary>
    protected static void On<TValue>(EventKey<TValue> key, Action<TValue> handler) => EventManager.AddEventListener(key, handler);

    /// <summary>Handles a notification without arguments.</summary>
    protected static void On(EventKey key, Action handler) => EventManager.AddEventListener(key, handler);

    /// <summary>Writes the parameter of every click on the key to the log.</summary>
    protected static void LogClicks<TParameter>(ClickKey<TParameter> key, string prefix = "", bool onlyIfOn = false) =>
        On(key, (isOn, parameter) =>
        {
            if (isOn || !onlyIfOn) Log.Info(prefix + parameter);
        });

    /// <summary>Queues a command as if the host had sent it. It is executed in the next frame.</summary>
    public static void Send(Method method, IMessage message) => NativeBridge.Send(method, message);

    /// <summary>
    /// Calls back once the commands sent so far have been executed. It is not needed to show their effect: rows follow the engine. A
    /// second call with the same timer key replaces the first. The callback must not assume that the commands succeeded.
    /// </summary>
    public static void AfterCommands(string timerKey, Action action, int delayMs = CommandDelayMs) =>
        GlobalTimeCom.Get.AddTimer(timerKey, delayMs, 1, _ =>
        {
            action();
            EngineChangeCom.Get.Report();   // The click has been reported already, before the action could change anything.
        });

    /// <summary>Sets or clears one bit, for toggles that share a mask.</summary>
    protected static int WithBit(int mask, int bit, bool isSet) => isSet ? mask | 1 << bit : mask & ~(1 << bit);

    /// <summary>Whether a panel is open and visible, for the toggle that opens it.</summary>
    protected static bool IsShowing<T>() where T : BaseView => SceneObject.All<T>().Any(static view => view.isShowing);

    /// <summary>Shows a message in the feedback line.</summary>
    public static void ShowFeedback(string message) => EventManager.Post(UIEvent.IMMEDIATE_COMMAND, message);

    /// <summary>Shows the usual feedback line for a click in a sub-menu, with the caption of the button.</summary>
    /// <param name="parameter">Shown if the event came without a click. Otherwise it may be an internal name.</param>
    public static void ReportClick(object parameter, string menu = "关系") =>
        ShowFeedback($"点击底部{menu}菜单：{BaseButton.ClickedCaption ?? parameter}");
}
