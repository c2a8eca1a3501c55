/*
 * Gives the code that posts events and the code that listens a shared set of keys for changes to
 * the scene and its editing. The type arguments of a key fix what travels with it: nothing, one
 * value or two. The keys are created without a name or number, so only the field tells apart those
 * with the same payload types. Changing a payload type means changing the posting and the
 * listening code along with it.
 */
using Tovix.Platform;
using Tovix3;
using VuVOD;
using SelectionMode = Tovix3.SetSelectionMode.Types.SelectionMode;
using ViewMode = Tovix3.SetViewMode.Types.ViewMode;

namespace RuruzAdi;

/// <summary>Event keys for scene objects, figures, poses and view settings.</summary>
public static class MODEL_EVENT
{
    public static readonly EventKey<SceneObject> INIT_MODEL = new();
    public static readonly EventKey SHOW_MODEL_MAT = new();
    /// <summary>
    /// The payload is a plain int, as for UPDATE_IK and UPDATE_COOR, while UPDATE_VIEWMODE takes an
    /// enum. A number meant for one of the int keys therefore compiles with the others too.
    /// </summary>
    public static readonly EventKey<int> UPDATE_GIDZM = new();
    public static readonly EventKey<int> UPDATE_IK = new();
    public static readonly EventKey<int> UPDATE_COOR = new();
    public static readonly EventKey<ViewMode> UPDATE_VIEWMODE = new();
    public static readonly EventKey<int> UPDATE_CONTROL_STYLE = new();
    public static readonly EventKey<bool> UPDATE_LOCK_IK = new();
    /// <summary>
    /// Both values are bools, so swapping them still compiles; their order has to agree between the
    /// code that posts and the code that listens.
    /// </summary>
    public static readonly EventKey<bool, bool> UPDATE_LOCK_BTN = new();
    public static readonly EventKey<bool> UPDATE_SKIN_MODEL = new();
    public static readonly EventKey<bool> UPDATE_SKIN_UI = new();
    public static readonly EventKey<bool> UPDATE_OULINE_STATE = new();
    public static readonly EventKey<bool> UPDATE_OULINE_UI = new();
    public static readonly EventKey<SublineOptMode> UPDATE_SublineOptMode_UI = new();
    public static readonly EventKey<int> UPDATE_GIDZM_VIEW = new();
    public static readonly EventKey<EventParam> LOAD_MODEL = new();
    public static readonly EventKey<ResObject> ADD_ACTOR = new();
    public static readonly EventKey DEL_OBJ = new();
    public static readonly EventKey SHOW_HIDE_ACTOR = new();
    /// <summary>
    /// Carries nothing, unlike SELECT_TARGET, which hands over a Transform, so a listener has to
    /// get the target from elsewhere.
    /// </summary>
    public static readonly EventKey SELECTED_TARGET = new();
    public static readonly EventKey<Transform> SELECT_TARGET = new();
    public static readonly EventKey RESET_POSE = new();
    public static readonly EventKey<bool> SELECT_BONE_IK = new();
    /// <summary>
    /// Shares its payload type with ADD_ACTOR, ADD_SCENE, ADD_MAT, ADD_ANIM and CHANGE_SKY, so the
    /// compiler accepts a ResObject under the wrong one of these keys.
    /// </summary>
    public static readonly EventKey<ResObject> ADD_MODEL = new();
    public static readonly EventKey<ResObject> ADD_SCENE = new();
    public static readonly EventKey<ResObject> ADD_MAT = new();
    public static readonly EventKey<ResObject> ADD_ANIM = new();
    public static readonly EventKey<Transform> SELECT_OBJECT = new();
    public static readonly EventKey<ObjType> SELECT_TYPE = new();
    /// <summary>Posted with the old node, which is about to be removed, and the one that takes its place.</summary>
    public static readonly EventKey<GoEntity, GoEntity> REPLACE_NODE = new();
    public static readonly EventKey ON_COPY_OBJ = new();
    public static readonly EventKey<ResObject> CHANGE_SKY = new();
    public static readonly EventKey IK_LOCK = new();
    public static readonly EventKey IK_RESET = new();
    public static readonly EventKey<bool> SWITCH_IK = new();
    public static readonly EventKey RESET_T_POSE = new();
    public static readonly EventKey<bool> OPEN_IK_CTRL = new();
    public static readonly EventKey<bool> CHANGE_ORIENTATION = new();
    public static readonly EventKey<bool> SWITCH_BONE = new();
    public static readonly EventKey RESET_BONE = new();
    public static readonly EventKey<SelectionMode> UPDATE_SELECT_MODE = new();
    public static readonly EventKey<bool> SWITCH_SPINE = new();
    public static readonly EventKey<bool> BONE_PHYSIC = new();
    public static readonly EventKey<bool> SWITCH_ANGLE = new();
}
