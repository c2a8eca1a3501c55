namespace Tovix3;

// The row types of the rig's JSON tables.

/// <summary>The limits in degrees for editing a bone's Euler angles.</summary>
public sealed class BoneLimitData
{
    public BonePath fkpath;
    public bool is_open;
    public bool x_lock;
    public bool y_lock;
    public bool z_lock;
    public float x_min;
    public float x_max;
    public float y_min;
    public float y_max;
    public float z_min;
    public float z_max;
}

public sealed class FK2IKConfig
{
    public string fkpath = "";
    public string[] iktype = [];
}

/// <summary>The names of a handle and of its opposite.</summary>
public sealed record IKMirror(string iktype, string mirror);

/// <summary>The indices of a muscle and of its opposite, which is -1 if it has none.</summary>
public sealed record MuscleMirror(int m_index, int mirror = -1);

/// <summary>A bone that the package hides from the user.</summary>
public sealed class BoneMask
{
    public string bone_name = "";
}

/// <summary>A slider of the hand panel and the indices of the muscles it moves.</summary>
public sealed class FingerConfig
{
    public string name = "";
    public int[] fingers = [];
}

/// <summary>Maps the number of a face panel button to a blend shape.</summary>
public sealed class ShapeConfig
{
    public int index;
    public string name = "";
    public bool is_reverse;
}

/// <summary>Maps a part of the figure, such as "head", to the object that renders it.</summary>
public sealed class SkinConfig
{
    public string skin_type = "";
    public string name = "";
}

public sealed class FaceShapeConfig
{
    public string shape_name = "";
    public string map_name = "";
}
