namespace Tovix.Content;

/// <summary>What a pose package tells of its poses; the program reads it by these names.</summary>
sealed class PoseInfos
{
    public bool isMutiActor;
    /// <summary>Packages of the roles, one for each library.</summary>
    public string[] actors = [];
    /// <summary>Pose libraries as messages, and one with places of cameras.</summary>
    public byte[][] libs = [];
    public byte[]? cameras;
    public ClipInfo? p_default;
    public ClipInfo[] poses = [], lHands = [], rHands = [], animations = [];
}

sealed class ClipInfo
{
    public string name = "", type = "", icon = "", stateName = "", weapon = "";
    public float firstFrame, lastFrame;
    public bool loop, isMixedHand;
    public BindPropInfo[] propInfos = [];
}

sealed class BindPropInfo
{
    public string id = "", boneName = "";
    public float posX, posY, posZ, quaX, quaY, quaZ;
}
