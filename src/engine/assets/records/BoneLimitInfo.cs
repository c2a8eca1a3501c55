namespace Tovix3;

/// <summary>
/// The swing and twist limits of a joint, in degrees. For a hinge, <see cref="upLimit"/> is the minimum angle and
/// <see cref="leftLimit"/> the maximum.
/// </summary>
public sealed class BoneLimitInfo
{
    public float upLimit = 90;
    public float leftLimit = 90;
    public float downLimit = 90;
    public float rightLimit = 90;
    public float twistLimit = 30;
    public BonePath path;
}
