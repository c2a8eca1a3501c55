namespace Tovix3;

/// <summary>What a pose package tells of its poses.</summary>
public sealed class PoseInfos
{
    /// <summary>It poses several figures together.</summary>
    public bool isMutiActor;
    /// <summary>Packages of the figures, one for each library.</summary>
    public List<string> actors = [];
    /// <summary>Pose libraries as messages.</summary>
    public List<byte[]> libs = [];
    /// <summary>A pose library whose poses are places of the camera.</summary>
    public byte[]? cameras;
    public ClipInfo? p_default;
    public List<ClipInfo> poses = [], lHands = [], rHands = [], animations = [];
}

/// <summary>One pose: its key is <see cref="stateName"/>, its kind <see cref="type"/>.</summary>
public sealed class ClipInfo
{
    public string name = "", type = "", icon = "", stateName = "", weapon = "";
    public float firstFrame, lastFrame;
    public bool loop;
    /// <summary>A gesture that both hands make together.</summary>
    public bool isMixedHand;
    public List<BindPropInfo> propInfos = [];
}

/// <summary>A prop that is held while the pose is on: metres and degrees in the bone's own space.</summary>
public sealed class BindPropInfo
{
    public string id = "", boneName = "";
    public float posX, posY, posZ, quaX, quaY, quaZ;
}
