namespace RuruzAdi;

/// <summary>All floating panels, each with the key that opens and closes it. The left toolbar has its own rules and is not here.</summary>
static class PanelList
{
    public static FloatingPanel[] Create() =>
    [
        Panel<AIPanel>(UIEvent.SHOW_AI_PANEL),
    ];

    internal static FloatingPanel Panel<T>(EventKey<bool> showKey) where T : BaseView =>
        new(showKey, static () => BaseView.CreateView<T>());
}
