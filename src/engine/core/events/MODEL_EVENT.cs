/*
 * Names scene and figure events as compile-time strings, each equal to its own identifier through
 * nameof. These are plain text, not the EventKey objects that EventManager's methods take, so they
 * hold no listeners and two of them match whenever their characters do. Argument types stand only
 * in the trailing comments, where the compiler cannot check them; keep a comment in step with its
 * event by hand.
 */
namespace RuruzAdi;

// Keys of the event bus, each with the types of its arguments.

/// <summary>Scene objects, figures, poses, and settings of the view.</summary>
public static class MODEL_EVENT
{
    /// <summary>
    /// The value is the text "INIT_MODEL". Renaming the constant changes that text too, so a
    /// literal copy of the old name elsewhere would stop matching without a compile error.
    /// </summary>
    public const string INIT_MODEL = nameof(INIT_MODEL);   // scene object
    public const string SHOW_MODEL_MAT = nameof(SHOW_MODEL_MAT);
    public const string UPDATE_GIDZM = nameof(UPDATE_GIDZM);   // int
    public const string UPDATE_IK = nameof(UPDATE_IK);   // int
    public const string UPDATE_COOR = nameof(UPDATE_COOR);   // int
    public const string UPDATE_VIEWMODE = nameof(UPDATE_VIEWMODE);   // SetViewMode.ViewMode
    public const string UPDATE_CONTROL_STYLE = nameof(UPDATE_CONTROL_STYLE);   // int
    public const string UPDATE_LOCK_IK = nameof(UPDATE_LOCK_IK);   // bool
    /// <summary>
    /// Both arguments have the same type, so even a typed key would not catch them being swapped.
    /// </summary>
    public const string UPDATE_LOCK_BTN = nameof(UPDATE_LOCK_BTN);   // bool, bool
    public const string UPDATE_SKIN_MODEL = nameof(UPDATE_SKIN_MODEL);   // bool
    public const string UPDATE_SKIN_UI = nameof(UPDATE_SKIN_UI);   // bool
    /// <summary>
    /// The spelling is part of the value: text compared with it must read UPDATE_OULINE_STATE
    /// exactly.
    /// </summary>
    public const string UPDATE_OULINE_STATE = nameof(UPDATE_OULINE_STATE);   // bool
    public const string UPDATE_OULINE_UI = nameof(UPDATE_OULINE_UI);   // bool
    /// <summary>
    /// String equality is case-sensitive, so an all-capitals version of this name would not match.
    /// </summary>
    public const string UPDATE_SublineOptMode_UI = nameof(UPDATE_SublineOptMode_UI);   // SublineOptMode
    public const string UPDATE_GIDZM_VIEW = nameof(UPDATE_GIDZM_VIEW);   // int
    /// <summary>
    /// An EventParam holds either a list or a table and leaves the other null, so a receiver must
    /// check which one is set.
    /// </summary>
    public const string LOAD_MODEL = nameof(LOAD_MODEL);   // EventParam (through PostParam)
    public const string ADD_ACTOR = nameof(ADD_ACTOR);   // ResObject
    public const string DEL_OBJ = nameof(DEL_OBJ);
    public const string SHOW_HIDE_ACTOR = nameof(SHOW_HIDE_ACTOR);
    public const string SELECT_TARGET = nameof(SELECT_TARGET);   // transform
    public const string RESET_POSE = nameof(RESET_POSE);
    public const string SELECT_BONE_IK = nameof(SELECT_BONE_IK);   // bool
    public const string ADD_MODEL = nameof(ADD_MODEL);   // ResObject
    public const string ADD_SCENE = nameof(ADD_SCENE);   // ResObject
    public const string ADD_MAT = nameof(ADD_MAT);   // ResObject
    public const string ADD_ANIM = nameof(ADD_ANIM);   // ResObject
    public const string SELECT_OBJECT = nameof(SELECT_OBJECT);   // transform
    public const string SELECT_TYPE = nameof(SELECT_TYPE);   // ObjType
    public const string ON_COPY_OBJ = nameof(ON_COPY_OBJ);
    public const string CHANGE_SKY = nameof(CHANGE_SKY);   // ResObject
    public const string IK_LOCK = nameof(IK_LOCK);
    public const string IK_RESET = nameof(IK_RESET);
    public const string SWITCH_IK = nameof(SWITCH_IK);   // bool
    public const string RESET_T_POSE = nameof(RESET_T_POSE);
    public const string OPEN_IK_CTRL = nameof(OPEN_IK_CTRL);   // bool
    public const string CHANGE_ORIENTATION = nameof(CHANGE_ORIENTATION);   // bool
    public const string SWITCH_BONE = nameof(SWITCH_BONE);   // bool
    public const string RESET_BONE = nameof(RESET_BONE);
    public const string UPDATE_SELECT_MODE = nameof(UPDATE_SELECT_MODE);   // SetSelectionMode.SelectionMode
    public const string SWITCH_SPINE = nameof(SWITCH_SPINE);   // bool
    public const string BONE_PHYSIC = nameof(BONE_PHYSIC);   // bool
    public const string SWITCH_ANGLE = nameof(SWITCH_ANGLE);   // bool
}
