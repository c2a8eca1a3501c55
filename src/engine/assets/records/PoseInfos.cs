using Tovix.Platform;

namespace Tovix3;

/// <summary>The metadata of a pose package.</summary>
public sealed class PoseInfos
{
    /// <summary>Whether the poses involve several figures.</summary>
    public bool isMutiActor;
    /// <summary>The package id of the figure for each entry of <see cref="libs"/>.</summary>
    public List<string> actors = [];
    /// <summary>Serialized pose libraries, one per role.</summary>
    public List<byte[]> libs = [];
    /// <summary>A serialized pose library that holds a camera transform for each pose.</summary>
    public byte[]? cameras;
    public ClipInfo? p_default;
    public List<ClipInfo> poses = [];
    public List<ClipInfo> lHands = [];
    public List<ClipInfo> rHands = [];
    public List<ClipInfo> animations = [];
    /// <summary>For figures that are posed by an animator instead of a library.</summary>
    public AnimatorController? animatorCTRL;

    /// <summary>
    /// The key under which a library may hold a pose once more, fitted to the proportions of one figure, or of all that take part in it.
    /// </summary>
    public static string FittedKey(string key, params string[] figureIds) => $"{key}@{string.Join('+', figureIds)}";
}

/// <summary>The metadata of one pose. <see cref="stateName"/> is its key in the library.</summary>
public sealed class ClipInfo
{
    public string name = "";
    public string type = "";
    public string icon = "";
    public string stateName = "";
    public string weapon = "";
    public float firstFrame;
    public float lastFrame;
    public bool loop;
    /// <summary>Whether the gesture uses both hands.</summary>
    public bool isMixedHand;
    public List<BindPropInfo> propInfos = [];
}

/// <summary>A prop that is held during a pose. Its offset is in metres and degrees, in the bone's local space.</summary>
public sealed class BindPropInfo
{
    public string id = "";
    public string boneName = "";
    public float posX;
    public float posY;
    public float posZ;
    public float quaX;
    public float quaY;
    public float quaZ;
}
