namespace RuruzAdi;

/// <summary>All floating panels, each with the key that opens and closes it. The left toolbar has its own rules and is not here.</summary>
static class PanelList
{
    public static FloatingPanel[] Create() =>
    [
        Panel<AIPanel>(UIEvent.SHOW_AI_PANEL),
        Panel<OverView>(UIEvent.SHOW_OVER_VIEW),
        Panel<ChannelBoxView>(UIEvent.SHOW_CHANNEL_BOX),
        Panel<TimeLineViewNew>(UIEvent.SHOW_TIME_LINE_PANEL),
        Panel<MiniView>(UIEvent.SHOW_MINI_VIEW),
        Panel<StatisticsView>(UIEvent.SHOW_STATISTICS_VIEW),
        Panel<DebugView>(UIEvent.SHOW_DEBUG_VIEW),
        Panel<ControlPanelMainView>(UIEvent.SHOW_CONTROL_PANEL),
    ];

    internal static FloatingPanel Panel<T>(EventKey<bool> showKey) where T : BaseView =>
        new(showKey, static () => BaseView.CreateView<T>());
}
