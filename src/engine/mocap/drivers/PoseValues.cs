/*
 * Gathers the eased body values in one place, so that one call per frame moves them all. New
 * targets go straight into the public structs through their Add, and Update then brings each
 * Current closer to its target or fallback.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The smoothed rotations of the trunk and legs, and the smoothed positions of the hips and arms.</summary>
public sealed class PoseValues
{
    /// <summary>
    /// The bone given here selects the rest rotation, and also the constraint that ApplyLocal or
    /// ApplyGlobal finds in a model.
    /// </summary>
    public DiscreteRotStruct Neck = new(HumanBone.Neck);
    public DiscreteRotStruct Chest = new(HumanBone.Chest);
    public DiscreteRotStruct Hips = new(HumanBone.Hips);
    public DiscreteRotStruct RightUpperLeg = new(HumanBone.RightUpperLeg);
    public DiscreteRotStruct RightLowerLeg = new(HumanBone.RightLowerLeg);
    public DiscreteRotStruct LeftUpperLeg = new(HumanBone.LeftUpperLeg);
    public DiscreteRotStruct LeftLowerLeg = new(HumanBone.LeftLowerLeg);

    /// <summary>
    /// Left at their default, the positions start at zero and also fall back to zero once their
    /// target is over a second old.
    /// </summary>
    public DiscretePosStruct HipsPosition;
    public DiscretePosStruct RightShoulder;
    public DiscretePosStruct RightElbow;
    public DiscretePosStruct RightHand;
    public DiscretePosStruct LeftShoulder;
    public DiscretePosStruct LeftElbow;
    public DiscretePosStruct LeftHand;

    /// <summary>Eases all values by one frame.</summary>
    public void Update(float time, float frameSeconds)
    {
        Neck.Update(time, frameSeconds);
        Chest.Update(time, frameSeconds);
        Hips.Update(time, frameSeconds);
        RightUpperLeg.Update(time, frameSeconds);
        RightLowerLeg.Update(time, frameSeconds);
        LeftUpperLeg.Update(time, frameSeconds);
        LeftLowerLeg.Update(time, frameSeconds);
        // Positions take no frame length: each call covers a fixed share of the remaining way, so
        // a second call in a frame would speed them up.
        HipsPosition.Update(time);
        RightShoulder.Update(time);
        RightElbow.Update(time);
        RightHand.Update(time);
        LeftShoulder.Update(time);
        LeftElbow.Update(time);
        LeftHand.Update(time);
    }
}
