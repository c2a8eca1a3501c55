namespace Tovix3;

/// <summary>The names of a figure and the pose libraries that belong to it.</summary>
public sealed class PoseConfigInfo
{
    public string display_name = "";
    public string name = "";
    public string id = "";
    public string[] pose_lib = [];
}
