namespace Tovix3;

/// <summary>Whom the present touch belongs to.</summary>
public enum CtrlLayer
{
    /// <summary>Menus and panels: the 3D view leaves it alone.</summary>
    UI,
    /// <summary>The handles that move, turn and scale.</summary>
    Subline,
    /// <summary>Bones and handles of a figure.</summary>
    IKOrFK,
    /// <summary>The working camera; its taps select.</summary>
    Camera,
}

/// <summary>What a tap is for.</summary>
public enum InputMode { Standard, FindEntity, FindAdsorb }
