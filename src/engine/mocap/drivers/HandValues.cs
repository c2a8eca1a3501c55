/*
 * Holds a wrist and fifteen finger joints, and moves them from tracked rotations to the rig in
 * three steps. The first Update stores targets when a hand was tracked, the second eases toward
 * them in each frame, and ApplyFingers writes the result to the model's constraints. Both Updates
 * need times from the same clock, because a target that is a second old gives way to the rest
 * rotation. The wrist is eased here but not written to the model.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The smoothed rotations of one hand.</summary>
public sealed class HandValues
{
    const int JointsPerFinger = 3;

    // In the order of HumanBone: thumb, index, middle, ring, little finger, each from the knuckle outward.
    readonly DiscreteRotStruct[] joints = new DiscreteRotStruct[HandResolver.Fingers.Length * JointsPerFinger];

    /// <summary>
    /// A field, so that Add and Update change this struct itself and not a copy.
    /// </summary>
    public DiscreteRotStruct Wrist;

    public HandValues(bool isLeft)
    {
        Wrist = new(isLeft ? HumanBone.LeftHand : HumanBone.RightHand);
        var thumb = isLeft ? HumanBone.LeftThumbProximal : HumanBone.RightThumbProximal;
        // Counts on through the enum from the thumb: joint 3 is the index finger's proximal bone,
        // joint 14 the little finger's distal one.
        for (var i = 0; i < joints.Length; i++) joints[i] = new(thumb + i);
    }

    /// <summary>
    /// These return references because a copy would lose what Add or Update changes. Pip stands for
    /// a finger's proximal bone, Dip for the intermediate and Tip for the distal one.
    /// </summary>
    public ref DiscreteRotStruct ThumbPip => ref joints[0];
    public ref DiscreteRotStruct ThumbDip => ref joints[1];
    public ref DiscreteRotStruct ThumbTip => ref joints[2];
    public ref DiscreteRotStruct IndexPip => ref joints[3];
    public ref DiscreteRotStruct IndexDip => ref joints[4];
    public ref DiscreteRotStruct IndexTip => ref joints[5];
    public ref DiscreteRotStruct MiddlePip => ref joints[6];
    public ref DiscreteRotStruct MiddleDip => ref joints[7];
    public ref DiscreteRotStruct MiddleTip => ref joints[8];
    public ref DiscreteRotStruct RingPip => ref joints[9];
    public ref DiscreteRotStruct RingDip => ref joints[10];
    public ref DiscreteRotStruct RingTip => ref joints[11];
    public ref DiscreteRotStruct PinkyPip => ref joints[12];
    public ref DiscreteRotStruct PinkyDip => ref joints[13];
    public ref DiscreteRotStruct PinkyTip => ref joints[14];

    /// <summary>Takes new targets. Each bone turns at the hand point where it starts.</summary>
    public void Update(Groups.HandRotation rotations, float time)
    {
        Wrist.Add(rotations.Wrist, time);
        // Joint 7, for example, is finger 7 / 3 = 2 and bone 7 % 3 = 1, so MiddleDip takes the
        // point after the middle finger's First. HandResolver.Fingers must therefore have the same
        // order as the joints.
        for (var i = 0; i < joints.Length; i++)
            joints[i].Add(rotations[HandResolver.Fingers[i / JointsPerFinger].First + i % JointsPerFinger], time);
    }

    /// <summary>Eases all joints by one frame.</summary>
    public void Update(float time, float frameSeconds)
    {
        Wrist.Update(time, frameSeconds);
        // By reference, since easing a copy would leave the array as it was.
        foreach (ref var joint in joints.AsSpan()) joint.Update(time, frameSeconds);
    }

    public void ApplyFingers(ModelControl model)
    {
        // Copies suffice here, because ApplyLocal only writes to the constraint. Joints without a
        // constraint in the model are skipped.
        foreach (var joint in joints) joint.ApplyLocal(model);
    }
}
