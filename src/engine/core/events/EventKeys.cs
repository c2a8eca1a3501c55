using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

public enum LOADING_STEP { CONFIG, UI, CONTROLLER, INIT_PLAYER, READ_SAVE, RESTORE, END }

/// <summary>Event keys for startup, scene changes, capture, view angle and history.</summary>
public static class MainEvent
{
    public static readonly EventKey<LOADING_STEP> START_LOADING = new();
    public static readonly EventKey INIT_MAIN_WORLD = new();
    public static readonly EventKey SAVE_SHOT = new();
    public static readonly EventKey CHANGE_PANEL = new();
    public static readonly EventKey<int> VIEW_ANGLE = new();
    public static readonly EventKey<int> HISTORY_CONTROL = new();   // 0 undo, 1 redo
    public static readonly EventKey SCENE_RESET = new();
    public static readonly EventKey<int> CHANGE_SCENE = new();
    public static readonly EventKey<bool> CHANGE_SCENE_RUN = new();
}

/// <summary>Event keys for the legacy keyframe timeline.</summary>
public static class AnimateEvent
{
    public static readonly EventKey<int> TIMELINE_EVENT = new();
    public static readonly EventKey<bool> OPEN_ANIMATE_VIEW = new();
    public static readonly EventKey<FileInfo> READ_ANIMATION = new();
    public static readonly EventKey SAVE_ANIMATION = new();
    public static readonly EventKey CREATE_ANIMATION = new();
    public static readonly EventKey DEL_ANIMATION = new();
    public static readonly EventKey<Component> ADD_CURVE = new();   // the channel row
    public static readonly EventKey SCAN_SCENE_ANIMATION = new();
    public static readonly EventKey GIZMO_CHANGE = new();
    /// <summary>A figure's clip has been replaced by a new or a saved one.</summary>
    public static readonly EventKey CLIP_CHANGE = new();
}

/// <summary>Event keys for changes of global settings.</summary>
public static class SettingEvent
{
    public static readonly EventKey CHANGE_GIDZMO = new();
    public static readonly EventKey CHANGE_IK = new();
    public static readonly EventKey CHANGE_COORD = new();
    public static readonly EventKey CHANGE_SELECT_MODE = new();
    public static readonly EventKey CHANGE_VIEWMODE = new();
    public static readonly EventKey SHOW_ANGLE_VIEW = new();
    public static readonly EventKey READ_BONE_ANGLE = new();
    public static readonly EventKey SAVE_BONE_ANGLE = new();
}

/// <summary>Event keys for the camera list.</summary>
public static class CAM_EVENT
{
    public static readonly EventKey DEL_CAM = new();
    public static readonly EventKey COPY_CAM = new();
    public static readonly EventKey CHANGE_CAMERA_INFO = new();
    public static readonly EventKey<CameraNode> UPDATE_CAMERA_UI = new();
    public static readonly EventKey UPDATE_CAMERA_BY_DELETE_UI = new();
}

/// <summary>Event keys for requests of the legacy interface that are turned into commands.</summary>
public static class ProtoEvent
{
    public static readonly EventKey FRONT_BACK = new();
    public static readonly EventKey SAVE_3D = new();
    public static readonly EventKey LOAD_3D = new();
    public static readonly EventKey OPEN_MANGA = new();
    public static readonly EventKey CREATE_PLANE = new();
}

/// <summary>Event keys for the grid and the scene gizmo.</summary>
public static class LayerEvent
{
    public static readonly EventKey SET_BACKLAYER = new();
    public static readonly EventKey SET_FRONTLAYER = new();
    public static readonly EventKey<bool> SET_GRID = new();
    public static readonly EventKey<bool> SHOW_SCENE_GIZMO = new();
}

/// <summary>Event keys for the buttons of the start view.</summary>
public static class START_EVENT
{
    public static readonly EventKey OPEN_GALLERY = new();
    public static readonly EventKey<bool> OPEN_DOWNLOAD = new();
}

/// <summary>Event keys for saved data.</summary>
public static class SaveEvent
{
    public static readonly EventKey LOADING_SAVEDATA = new();
    /// <summary>A request to add something to the self-made store has finished: its target, and whether it was written.</summary>
    public static readonly EventKey<SaveTovixPose.Types.OperTarget, bool> SELF_MADE_SAVED = new();
}
