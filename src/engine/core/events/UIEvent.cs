namespace RuruzAdi;

// Keys of the event bus, each with the types of its arguments.

/// <summary>Views shown and hidden, menu rows, panels, feedback.</summary>
public static class UIEvent
{
    public const string SHOW_MAIN_UI_VIEW = nameof(SHOW_MAIN_UI_VIEW);   // bool
    public const string SHOW_LOADING_VIEW = nameof(SHOW_LOADING_VIEW);   // bool, float, bool (shown, progress, with background)
    public const string SHOW_TIPS = nameof(SHOW_TIPS);   // text, bool (message, animated)
    public const string ON_GET_TEXTURE = nameof(ON_GET_TEXTURE);   // texture
    public const string SHOW_PAINT_VIEW = nameof(SHOW_PAINT_VIEW);   // bool
    public const string SET_LOADING_TIPS = nameof(SET_LOADING_TIPS);   // text
    public const string SHOW_STARTVIEW = nameof(SHOW_STARTVIEW);   // bool
    public const string SHOW_MODEL_VIEW = nameof(SHOW_MODEL_VIEW);   // bool
    public const string UPDATE_MAT_VIEW = nameof(UPDATE_MAT_VIEW);
    public const string SHOW_FLOAT_WINDOW = nameof(SHOW_FLOAT_WINDOW);   // bool
    public const string OPEN_ACTOR_VIEW = nameof(OPEN_ACTOR_VIEW);
    public const string CLOSE_ALL_TOGGLE = nameof(CLOSE_ALL_TOGGLE);
    public const string SHOW_LEFT_BAR = nameof(SHOW_LEFT_BAR);   // bool
    public const string SHOW_MINI_VIEW = nameof(SHOW_MINI_VIEW);   // bool
    public const string SHOW_STATISTICS_VIEW = nameof(SHOW_STATISTICS_VIEW);   // bool
    public const string UPDATE_STATISTICS_INFO = nameof(UPDATE_STATISTICS_INFO);
    public const string MINI_VIEW_UPDATE_UIPOS = nameof(MINI_VIEW_UPDATE_UIPOS);
    public const string SHOW_DEBUG_VIEW = nameof(SHOW_DEBUG_VIEW);   // bool
    public const string SHOW_OVER_VIEW = nameof(SHOW_OVER_VIEW);   // bool
    public const string SHOW_CHANNEL_BOX = nameof(SHOW_CHANNEL_BOX);   // bool
    public const string BOTTOM_ON_LIGHT_LIST_INFO_CHANGE = nameof(BOTTOM_ON_LIGHT_LIST_INFO_CHANGE);
    public const string BOTTOM_ON_CAMERA_QUICK_SELECTED = nameof(BOTTOM_ON_CAMERA_QUICK_SELECTED);
    public const string MAIN_UI_UPDATE_TOP_SHOW = nameof(MAIN_UI_UPDATE_TOP_SHOW);
    public const string MAIN_UI_LOCK_MENU = nameof(MAIN_UI_LOCK_MENU);   // bool
    public const string SHOW_ACTOR_VIEW = nameof(SHOW_ACTOR_VIEW);   // bool
    public const string SELECT_PAINTING = nameof(SELECT_PAINTING);   // int
    public const string ON_UPDATE_ADSORBNODE = nameof(ON_UPDATE_ADSORBNODE);   // AdsorbNode
    public const string SHOW_TOOLS_PANEL = nameof(SHOW_TOOLS_PANEL);   // bool, 2D vector
    public const string NORMAL_COMMAND = nameof(NORMAL_COMMAND);   // text
    public const string IMPORTEN_COMMAND = "IMPORTEN_OMMAND";   // text
    public const string IMMEDIATE_COMMAND = nameof(IMMEDIATE_COMMAND);   // text
    public const string MAIN_UI_ON_TOP_BUTTON_CLICK = nameof(MAIN_UI_ON_TOP_BUTTON_CLICK);   // bool, object
    public const string MAIN_UI_ON_BOTTOM_BUTTON_CLICK = nameof(MAIN_UI_ON_BOTTOM_BUTTON_CLICK);   // bool, object
    public const string MAIN_UI_ON_SWITCH_CHANGE = nameof(MAIN_UI_ON_SWITCH_CHANGE);   // bool
    public const string MAIN_UI_ON_FLOAT_SWITCH_CHANGE = nameof(MAIN_UI_ON_FLOAT_SWITCH_CHANGE);   // bool
    public const string MAIN_UI_ON_RESTAR = nameof(MAIN_UI_ON_RESTAR);   // bool, object
    public const string MAIN_UI_SHOW_NOTE3D = nameof(MAIN_UI_SHOW_NOTE3D);   // bool, 2D vector, text
    public const string MAIN_UI_ON_UPDATE_BOTTOM_LOCK_STATE = nameof(MAIN_UI_ON_UPDATE_BOTTOM_LOCK_STATE);
    public const string CURRENT_SELETCED_ROW_BOTTOM = nameof(CURRENT_SELETCED_ROW_BOTTOM);   // bool, object
    public const string SCENE_OBJECT_BINDED = nameof(SCENE_OBJECT_BINDED);   // text
    public const string MAIN_UI_ADD_ROW_TOP = nameof(MAIN_UI_ADD_ROW_TOP);   // int, object (row index; a list of ButtonParams or of BaseButtonCombine)
    public const string MAIN_UI_REFRESH_ROW_TOP = nameof(MAIN_UI_REFRESH_ROW_TOP);   // int, object (as above)
    public const string MAIN_UI_REMOVE_ROW_TOP = nameof(MAIN_UI_REMOVE_ROW_TOP);   // int
    public const string MAIN_UI_REFRESH_BUTTON_TOP = nameof(MAIN_UI_REFRESH_BUTTON_TOP);   // int, text, ButtonParams
    public const string MAIN_UI_ADD_ROW_BOTTOM = nameof(MAIN_UI_ADD_ROW_BOTTOM);   // int, list of ButtonParams
    public const string MAIN_UI_REFRESH_ROW_BOTTOM = nameof(MAIN_UI_REFRESH_ROW_BOTTOM);   // int, object (as for the top row)
    public const string MAIN_UI_REMOVE_ROW_BOTTOM = nameof(MAIN_UI_REMOVE_ROW_BOTTOM);   // int
    public const string MAIN_UI_REFRESH_NEXT_ROW_BOTTOM = nameof(MAIN_UI_REFRESH_NEXT_ROW_BOTTOM);   // bool, object
    public const string MAIN_UI_REFESH_BOTTOM_SECOND = nameof(MAIN_UI_REFESH_BOTTOM_SECOND);   // bool, list of ButtonParams
    public const string MAIN_UI_REFRESH_BUTTON_BOTTOM = nameof(MAIN_UI_REFRESH_BUTTON_BOTTOM);   // int, text, ButtonParams
    public const string MAIN_UI_ADD_ASSET = nameof(MAIN_UI_ADD_ASSET);   // bool, object
    public const string ON_3D_FIND_OBJ_RESULT = nameof(ON_3D_FIND_OBJ_RESULT);   // BindObject
    public const string ON_OVER_VIEW_BUTTON_CLICK = nameof(ON_OVER_VIEW_BUTTON_CLICK);   // bool, object
    public const string ON_OVER_VIEW_CHILD_CLICK = nameof(ON_OVER_VIEW_CHILD_CLICK);   // int
    public const string OVER_VIEW_UPDATE_SELECT = "ON_OVER_VIEW_UPDATE_SELECT";
    public const string OVER_VIEW_REFRESH = nameof(OVER_VIEW_REFRESH);
    public const string COLOR_BOARD_OPEARATION = nameof(COLOR_BOARD_OPEARATION);   // bool, object (a list)
    public const string CHANNEL_BOX_UPDATE_SELECT = nameof(CHANNEL_BOX_UPDATE_SELECT);
    public const string CHANNEL_BOX_UPDATE_DATA = nameof(CHANNEL_BOX_UPDATE_DATA);
    public const string CHANNEL_BOX_CHANGE_AREA = nameof(CHANNEL_BOX_CHANGE_AREA);   // bool, object
    public const string CHANNEL_BOX_SCROLL_VIEW = nameof(CHANNEL_BOX_SCROLL_VIEW);   // bool
    public const string DISPLAY_LAYER_UPDATE_SELECT = nameof(DISPLAY_LAYER_UPDATE_SELECT);
    public const string SHOW_CONTROL_PANEL = nameof(SHOW_CONTROL_PANEL);   // bool
    public const string CONTROL_PANEL_REFESH = nameof(CONTROL_PANEL_REFESH);
    public const string CONTROL_PANEL_UPDATE_SELECT = nameof(CONTROL_PANEL_UPDATE_SELECT);
    public const string CONTROL_PANEL_UPDATE_BUTTON = "CONTROL_PANEL_UPDATE_DATA";   // bool, float
    public const string CONTROL_PANEL_UPDATE_DATA = "CONTROL_PANEL_UPDATE_BUTTON";
    public const string CONTROL_PANEL_DRAG = nameof(CONTROL_PANEL_DRAG);
    public const string CONTROL_PANEL_MAIN_VIEW_EVENT = nameof(CONTROL_PANEL_MAIN_VIEW_EVENT);   // bool, object (posts carry a text)
    public const string SHOW_AI_PANEL = nameof(SHOW_AI_PANEL);   // bool
    public const string SHOW_TIME_LINE_PANEL = nameof(SHOW_TIME_LINE_PANEL);   // bool
    public const string TIME_LINE_PANEL_REFRESH = nameof(TIME_LINE_PANEL_REFRESH);
    public const string AI_PANEL_EVENT = nameof(AI_PANEL_EVENT);   // bool, object
    public const string AI_PANEL_REFRESH_PICTURE = nameof(AI_PANEL_REFRESH_PICTURE);   // texture
}
