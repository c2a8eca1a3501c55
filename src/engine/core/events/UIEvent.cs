/*
 * Creates typed bus keys as static objects that live as long as the program. Each key holds its
 * own listeners: EventManager.Listen or AddEventListener adds to the key, and EventManager.Post
 * runs them before it returns. A key is found by reference, never by name, so code must share
 * these fields rather than create a key with the same name. The class is partial, and C# sets no
 * order between field initializers in different files, so an initializer here must not read a key
 * declared in another part.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Event keys for views, menu rows, panels and feedback. Keys that carry widget types are in UIEvent.Rows.cs.</summary>
public static partial class UIEvent
{
    /// <summary>The scene or the view may have changed; see <see cref="Tovix3.Native.EngineChangeCom"/>.</summary>
    public static readonly EventKey ENGINE_CHANGED = new();
    /// <summary>Only what a menu row shows has changed, so nobody else needs to look.</summary>
    public static readonly EventKey MENU_CHANGED = new();
    /// <summary>A menu button is about to act. Its press may have ended an edit.</summary>
    public static readonly EventKey BUTTON_CLICKED = new();

    /// <summary>
    /// Through IWidgetKey a one-argument key takes a bool only with a null parameter; any other
    /// parameter throws EventException before a listener runs.
    /// </summary>
    public static readonly EventKey<bool> SHOW_MAIN_UI_VIEW = new();
    /// <summary>
    /// Three-argument keys do not implement IWidgetKey, so only code can post this one. Its post
    /// writes no log line, which keeps repeated progress updates out of the log.
    /// </summary>
    public static readonly EventKey<bool, float, bool> SHOW_LOADING_VIEW = new();   // shown, progress, background
    /// <summary>
    /// EventManager.Tips posts this key: Tips("Done") reaches listeners as ("Done", true), because
    /// isAnimated defaults to true.
    /// </summary>
    public static readonly EventKey<string, bool> SHOW_TIPS = new();   // message, animated
    /// <summary>
    /// The bus does not store posted values, so a listener added after a post receives nothing
    /// until the next one.
    /// </summary>
    public static readonly EventKey<Texture> ON_GET_TEXTURE = new();
    public static readonly EventKey<bool> SHOW_PAINT_VIEW = new();
    public static readonly EventKey<string> SET_LOADING_TIPS = new();
    public static readonly EventKey<bool> SHOW_STARTVIEW = new();
    public static readonly EventKey<bool> SHOW_MODEL_VIEW = new();
    public static readonly EventKey UPDATE_MAT_VIEW = new();
    public static readonly EventKey<bool> SHOW_FLOAT_WINDOW = new();
    public static readonly EventKey OPEN_ACTOR_VIEW = new();
    public static readonly EventKey CLOSE_ALL_TOGGLE = new();
    public static readonly EventKey<bool> SHOW_LEFT_BAR = new();
    public static readonly EventKey<bool> SHOW_MINI_VIEW = new();
    public static readonly EventKey<bool> SHOW_STATISTICS_VIEW = new();
    public static readonly EventKey UPDATE_STATISTICS_INFO = new();
    public static readonly EventKey MINI_VIEW_UPDATE_UIPOS = new();
    public static readonly EventKey<bool> SHOW_DEBUG_VIEW = new();
    public static readonly EventKey<bool> SHOW_OVER_VIEW = new();
    public static readonly EventKey<bool> SHOW_CHANNEL_BOX = new();
    public static readonly EventKey BOTTOM_ON_LIGHT_LIST_INFO_CHANGE = new();
    public static readonly EventKey BOTTOM_ON_CAMERA_QUICK_SELECTED = new();
    public static readonly EventKey MAIN_UI_UPDATE_TOP_SHOW = new();
    public static readonly EventKey<bool> MAIN_UI_LOCK_MENU = new();
    public static readonly EventKey<bool> SHOW_ACTOR_VIEW = new();
    /// <summary>
    /// A widget must post an int here; a bool from a click fails the type test and throws.
    /// </summary>
    public static readonly EventKey<int> SELECT_PAINTING = new();
    public static readonly EventKey<AdsorbNode> ON_UPDATE_ADSORBNODE = new();
    public static readonly EventKey<bool, Vector2> SHOW_TOOLS_PANEL = new();
    public static readonly EventKey<string> NORMAL_COMMAND = new();
    /// <summary>
    /// The explicit string replaces the field's name in the log, so search there for
    /// IMPORTEN_OMMAND. Delivery does not depend on it.
    /// </summary>
    public static readonly EventKey<string> IMPORTEN_COMMAND = new("IMPORTEN_OMMAND");
    public static readonly EventKey<string> IMMEDIATE_COMMAND = new();
    /// <summary>
    /// With object as the second type, a widget's parameter may be anything except null: null fails
    /// the type test and throws EventException.
    /// </summary>
    public static readonly EventKey<bool, object> MAIN_UI_ON_TOP_BUTTON_CLICK = new();
    public static readonly EventKey<bool, object> MAIN_UI_ON_BOTTOM_BUTTON_CLICK = new();
    public static readonly EventKey<bool> MAIN_UI_ON_SWITCH_CHANGE = new();
    public static readonly EventKey<bool> MAIN_UI_ON_FLOAT_SWITCH_CHANGE = new();
    public static readonly EventKey<bool, object> MAIN_UI_ON_RESTAR = new();
    public static readonly EventKey<bool, Vector2, string> MAIN_UI_SHOW_NOTE3D = new();
    public static readonly EventKey MAIN_UI_ON_UPDATE_BOTTOM_LOCK_STATE = new();
    public static readonly EventKey<bool, object> CURRENT_SELETCED_ROW_BOTTOM = new();
    public static readonly EventKey SCENE_OBJECT_BEGIN_BIND = new();
    public static readonly EventKey<string> SCENE_OBJECT_BINDED = new();
    /// <summary>
    /// The name differs from the field's and appears when a listener throws, as "A listener of
    /// SCENE_OBJECT_UNBINDED".
    /// </summary>
    public static readonly EventKey SCENE_OBJECT_UNBIND = new("SCENE_OBJECT_UNBINDED");
    public static readonly EventKey ON_VALUE_BUTTON_CHANGE = new();
    /// <summary>
    /// It has the same type as MAIN_UI_REMOVE_ROW_BOTTOM, so the compiler cannot tell if the two
    /// are mixed up.
    /// </summary>
    public static readonly EventKey<int> MAIN_UI_REMOVE_ROW_TOP = new();
    public static readonly EventKey<int> MAIN_UI_REMOVE_ROW_BOTTOM = new();
    public static readonly EventKey<bool, object> MAIN_UI_REFRESH_NEXT_ROW_BOTTOM = new();
    public static readonly EventKey<bool, object> MAIN_UI_ADD_ASSET = new();
    public static readonly EventKey<BindObject> ON_3D_FIND_OBJ_RESULT = new();
    public static readonly EventKey<bool, object> ON_OVER_VIEW_BUTTON_CLICK = new();
    public static readonly EventKey<int> ON_OVER_VIEW_CHILD_CLICK = new();
    public static readonly EventKey OVER_VIEW_UPDATE_SELECT = new("ON_OVER_VIEW_UPDATE_SELECT");
    public static readonly EventKey OVER_VIEW_REFRESH = new();
    /// <summary>
    /// The key's type promises only an object, so a listener has to cast it to an array before
    /// reading the elements.
    /// </summary>
    public static readonly EventKey<bool, object> COLOR_BOARD_OPEARATION = new();   // is on, an object array
    public static readonly EventKey CHANNEL_BOX_UPDATE_SELECT = new();
    public static readonly EventKey CHANNEL_BOX_UPDATE_DATA = new();
    public static readonly EventKey<bool, object> CHANNEL_BOX_CHANGE_AREA = new();
    public static readonly EventKey<bool> CHANNEL_BOX_SCROLL_VIEW = new();
    public static readonly EventKey DISPLAY_LAYER_UPDATE_SELECT = new();
    public static readonly EventKey<bool> SHOW_CONTROL_PANEL = new();
    public static readonly EventKey CONTROL_PANEL_REFESH = new();
    public static readonly EventKey CONTROL_PANEL_UPDATE_SELECT = new();
    /// <summary>
    /// This key and the next report each other's field name in the log. Listeners are unaffected,
    /// because they are attached to the key object.
    /// </summary>
    public static readonly EventKey<bool, float> CONTROL_PANEL_UPDATE_BUTTON = new("CONTROL_PANEL_UPDATE_DATA");
    public static readonly EventKey CONTROL_PANEL_UPDATE_DATA = new("CONTROL_PANEL_UPDATE_BUTTON");
    /// <summary>
    /// Posting without arguments writes no log line, so frequent posts do not fill the log.
    /// </summary>
    public static readonly EventKey CONTROL_PANEL_DRAG = new();
    public static readonly EventKey<bool, object> CONTROL_PANEL_MAIN_VIEW_EVENT = new();
    public static readonly EventKey<bool> SHOW_AI_PANEL = new();
    public static readonly EventKey<bool> SHOW_TIME_LINE_PANEL = new();
    public static readonly EventKey TIME_LINE_PANEL_REFRESH = new();
    public static readonly EventKey<bool, object> AI_PANEL_EVENT = new();
    /// <summary>
    /// A one-argument post logs the key and the texture's text form first, then calls the
    /// listeners.
    /// </summary>
    public static readonly EventKey<Texture> AI_PANEL_REFRESH_PICTURE = new();
}
