namespace Tovix3;

// The row types of a package's JSON tables.

/// <summary>One of a model's faces, and the name of the object that shows it.</summary>
public sealed class tovix_face
{
    public int id;
    public string face_name = "";
    public string face_desc = "";
}

/// <summary>An attachment point and the name of its bone.</summary>
public sealed class tovix_point
{
    public int id;
    public string point_name = "";
    public string point_desc = "";
}

public sealed class tovix_material
{
    public string materials_id = "";
    public string material_name = "";
    public int material_type;
}

public sealed class tovix_texture
{
    public string textures_id = "";
    public string texture_name = "";
    public int texture_type;
}

public sealed class tovix_pose
{
    public string pose_id = "";
}
