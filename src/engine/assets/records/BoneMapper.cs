using Tovix.Platform;

namespace Tovix3;

/// <summary>A row of "config/ik/BoneConfig": maps a joint to its humanoid bone.</summary>
public sealed class BoneMapper
{
    public BonePath bonePath;
    public HumanBone human;
}
