/*
 * Keeps hand and body data in plain mutable containers that pass between the detector's landmarks
 * and the resolvers. HandResolver reads a HandPoints and stores its joint angles in a HandRotation
 * through the indexer, while PoseResolver fills a PoseRotation. Both hand types share one array
 * layout, so a joint has the same index in the input and in the result.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The inputs and outputs of <see cref="HandResolver"/> and <see cref="PoseResolver"/>.</summary>
public static class Groups
{
    /// <summary>One value for each of a hand's 21 landmarks, in the detector's order.</summary>
    public abstract class PerHandPoint<T> where T : struct
    {
        public const int Length = 21;

        public readonly T[] Data = new T[Length];

        /// <summary>
        /// The named joints return references into Data, so assigning to one changes the array, and
        /// both views always agree.
        /// </summary>
        public ref T Wrist => ref Data[0];
        public ref T ThumbCMC => ref Data[1];
        public ref T ThumbMCP => ref Data[2];
        public ref T ThumbIP => ref Data[3];
        public ref T ThumbTIP => ref Data[4];
        public ref T IndexFingerMCP => ref Data[5];
        public ref T IndexFingerPIP => ref Data[6];
        public ref T IndexFingerDIP => ref Data[7];
        public ref T IndexFingerTIP => ref Data[8];
        public ref T MiddleFingerMCP => ref Data[9];
        public ref T MiddleFingerPIP => ref Data[10];
        public ref T MiddleFingerDIP => ref Data[11];
        public ref T MiddleFingerTIP => ref Data[12];
        public ref T RingFingerMCP => ref Data[13];
        public ref T RingFingerPIP => ref Data[14];
        public ref T RingFingerDIP => ref Data[15];
        public ref T RingFingerTIP => ref Data[16];
        public ref T PinkyMCP => ref Data[17];
        public ref T PinkyPIP => ref Data[18];
        public ref T PinkyDIP => ref Data[19];
        public ref T PinkyTIP => ref Data[20];
    }

    public sealed class HandPoints : PerHandPoint<Vector3>;

    /// <summary>The rotation of each joint. Joints that were not solved hold an all-zero quaternion.</summary>
    public sealed class HandRotation : PerHandPoint<Quaternion>
    {
        /// <summary>
        /// Out of range, a read gives identity and a write is logged and dropped, so index 21 does
        /// not throw here, though it would on Data. An unsolved joint within range still reads as
        /// all zero, not as identity.
        /// </summary>
        public Quaternion this[int index]
        {
            get => index is >= 0 and < Length ? Data[index] : Quaternion.Identity;
            set
            {
                if (index is >= 0 and < Length) Data[index] = value;
                else Log.Error("Invalid index " + index);
            }
        }
    }

    public sealed class PoseRotation
    {
        public Quaternion chestRotation;
        public Quaternion hipsRotation;
        public Quaternion rUpperArm;
        public Quaternion rLowerArm;
        public Quaternion lUpperArm;
        public Quaternion lLowerArm;
        public Quaternion rUpperLeg;
        public Quaternion rLowerLeg;
        public Quaternion lUpperLeg;
        public Quaternion lLowerLeg;
        public Vector3 hipsPosition;

        // Landmark positions, with the visibility in W.
        public Vector4 rShoulder;
        public Vector4 rElbow;
        /// <summary>
        /// If the wrist was not seen well enough, this is an extrapolated position with W = 0.
        /// </summary>
        public Vector4 rHand;
        public Vector4 lShoulder;
        public Vector4 lElbow;
        public Vector4 lHand;

        /// <summary>
        /// Depends on the hip and knee only, not the ankle. The leg rotations are filled in even
        /// when this is false, so check it before using them.
        /// </summary>
        public bool hasLeftLeg;
        public bool hasRightLeg;
    }
}
