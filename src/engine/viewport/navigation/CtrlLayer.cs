namespace Tovix3;

/// <summary>The layer that receives the current touch.</summary>
public enum CtrlLayer
{
    /// <summary>Menus and panels. The 3D view ignores the touch.</summary>
    UI,
    /// <summary>The transform gizmo.</summary>
    Subline,
    /// <summary>The bones and IK handles of a figure.</summary>
    IKOrFK,
    /// <summary>Camera navigation, and selection by tapping.</summary>
    Camera,
}

/// <summary>Whether a tap selects an object or picks one to bind the selection to.</summary>
public enum InputMode { Standard, FindEntity, FindAdsorb }
