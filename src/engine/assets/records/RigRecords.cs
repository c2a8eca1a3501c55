namespace Tovix3;

// Rows of the rig's tables.

/// <summary>Degrees between which a bone may be turned by its numbers.</summary>
public sealed class BoneLimitData
{
    public BonePath fkpath;
    public bool is_open, x_lock, y_lock, z_lock;
    public float x_min, x_max, y_min, y_max, z_min, z_max;
}

public sealed class FK2IKConfig
{
    public string fkpath = "";
    public string[] iktype = [];
}

/// <summary>Bones of a package that nobody should see.</summary>
public sealed class BoneMask
{
    public string bone_name = "";
}

/// <summary>A slider of the hand panel, and the muscles that it moves.</summary>
public sealed class FingerConfig
{
    public string name = "";
    public int[] fingers = [];
}

/// <summary>A face shape by the number of its button.</summary>
public sealed class ShapeConfig
{
    public int index;
    public string name = "";
    public bool is_reverse;
}

/// <summary>The object that shows a part of the figure, "head" for one.</summary>
public sealed class SkinConfig
{
    public string skin_type = "", name = "";
}

public sealed class FaceShapeConfig
{
    public string shape_name = "", map_name = "";
}
