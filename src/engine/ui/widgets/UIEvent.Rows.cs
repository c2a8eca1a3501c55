namespace RuruzAdi;

// The keys that carry menu buttons. They are declared here because the core must not depend on widgets.
public static partial class UIEvent
{
    public static readonly EventKey<int, object> MAIN_UI_ADD_ROW_TOP = new();   // Row index; ButtonParams[] or BaseButtonCombine[].
    public static readonly EventKey<int, object> MAIN_UI_REFRESH_ROW_TOP = new();   // Same arguments as MAIN_UI_ADD_ROW_TOP.
    public static readonly EventKey<int, string, ButtonParams> MAIN_UI_REFRESH_BUTTON_TOP = new();
    public static readonly EventKey<int, ButtonParams[]> MAIN_UI_ADD_ROW_BOTTOM = new();
    public static readonly EventKey<int, object> MAIN_UI_REFRESH_ROW_BOTTOM = new();   // Same arguments as MAIN_UI_ADD_ROW_TOP.
    public static readonly EventKey<bool, ButtonParams[]> MAIN_UI_REFESH_BOTTOM_SECOND = new();
    public static readonly EventKey<int, string, ButtonParams> MAIN_UI_REFRESH_BUTTON_BOTTOM = new();
}
