namespace RuruzAdi;

// Keys of the event bus, each with the types of its arguments. UIEvent and MODEL_EVENT have files of their own.

/// <summary>Start, scene changes, capture, view angle and history.</summary>
public static class MainEvent
{
    public const string START_LOADING = nameof(START_LOADING);   // LOADING_STEP
    public const string INIT_MAIN_WORLD = nameof(INIT_MAIN_WORLD);
    public const string SAVE_SHOT = nameof(SAVE_SHOT);
    public const string VIEW_ANGLE = nameof(VIEW_ANGLE);   // int
    public const string HISTORY_CONTROL = nameof(HISTORY_CONTROL);   // int
    public const string SCENE_RESET = nameof(SCENE_RESET);
    public const string CHANGE_SCENE = nameof(CHANGE_SCENE);   // int
    public const string CHANGE_SCENE_RUN = nameof(CHANGE_SCENE_RUN);   // bool
}

/// <summary>The older keyframe timeline.</summary>
public static class AnimateEvent
{
    public const string TIMELINE_EVENT = nameof(TIMELINE_EVENT);   // TIMELINE_EVENT
    public const string OPEN_ANIMATE_VIEW = nameof(OPEN_ANIMATE_VIEW);   // bool
    public const string READ_ANIMATION = nameof(READ_ANIMATION);   // file entry
    public const string SAVE_ANIMATION = nameof(SAVE_ANIMATION);
    public const string CREATE_ANIMATION = nameof(CREATE_ANIMATION);
    public const string ADD_CURVE = nameof(ADD_CURVE);   // BoxDataPanel
    public const string SCAN_SCENE_ANIMATION = nameof(SCAN_SCENE_ANIMATION);
    public const string GIZMO_CHANGE = nameof(GIZMO_CHANGE);
}

/// <summary>Changes of global settings.</summary>
public static class SettingEvent
{
    public const string CHANGE_GIDZMO = nameof(CHANGE_GIDZMO);
    public const string CHANGE_IK = nameof(CHANGE_IK);
    public const string CHANGE_COORD = nameof(CHANGE_COORD);
    public const string CHANGE_SELECT_MODE = nameof(CHANGE_SELECT_MODE);
    public const string CHANGE_VIEWMODE = nameof(CHANGE_VIEWMODE);
}

/// <summary>The list of cameras.</summary>
public static class CAM_EVENT
{
    public const string UPDATE_CAMERA_UI = nameof(UPDATE_CAMERA_UI);   // CameraNode
    public const string UPDATE_CAMERA_BY_DELETE_UI = nameof(UPDATE_CAMERA_BY_DELETE_UI);
}

/// <summary>Wishes of the older interface that become commands.</summary>
public static class ProtoEvent
{
    public const string SAVE_3D = nameof(SAVE_3D);
    public const string LOAD_3D = nameof(LOAD_3D);
    public const string OPEN_MANGA = nameof(OPEN_MANGA);
    public const string CREATE_PLANE = nameof(CREATE_PLANE);
}

/// <summary>Grid and scene gizmo.</summary>
public static class LayerEvent
{
    public const string SET_GRID = nameof(SET_GRID);   // bool
    public const string SHOW_SCENE_GIZMO = nameof(SHOW_SCENE_GIZMO);   // bool
}

/// <summary>Buttons of the start view.</summary>
public static class START_EVENT
{
    public const string OPEN_GALLERY = nameof(OPEN_GALLERY);
    public const string OPEN_DOWNLOAD = nameof(OPEN_DOWNLOAD);   // bool
}

/// <summary>The light panel.</summary>
public static class LIGHT_EVENT
{
    public const string UPDATE_LIGHT_UI = nameof(UPDATE_LIGHT_UI);   // ArchiveLight
}

/// <summary>Saved data.</summary>
public static class SaveEvent
{
    public const string LOADING_SAVEDATA = nameof(LOADING_SAVEDATA);
}

/// <summary>Effects, from the older panels.</summary>
public static class VOLUME_EVENT
{
    public const string SET_DOF_POINT = nameof(SET_DOF_POINT);   // 3D vector
    public const string SET_GRAIN = nameof(SET_GRAIN);
    public const string SET_CHROMATIC = nameof(SET_CHROMATIC);
    public const string SET_VIG = nameof(SET_VIG);   // float, int (which value)
    public const string SET_BLOOM = nameof(SET_BLOOM);   // float, int (which value)
    public const string SET_COLOR_ADJUST = nameof(SET_COLOR_ADJUST);
    public const string SET_DOF = nameof(SET_DOF);
    public const string SET_COLOR_TONE = nameof(SET_COLOR_TONE);
    public const string SWITCH_COLOR_TONE = nameof(SWITCH_COLOR_TONE);
    public const string SET_COLOR_TONE_ALPHA = nameof(SET_COLOR_TONE_ALPHA);
    public const string SET_COLOR_TONE_TOGGLE = nameof(SET_COLOR_TONE_TOGGLE);
    public const string SWITCH_VOLUME = nameof(SWITCH_VOLUME);
}

/// <summary>The same switch under the name that the volume panel uses.</summary>
public static class RENDER_EVENT
{
    public const string SWITCH_VOLUME = nameof(SWITCH_VOLUME);   // RENDER_TYPE, bool
}
