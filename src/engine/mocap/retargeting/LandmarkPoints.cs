namespace RuruzAdi;

/// <summary>Indices into the body landmarks, named after the bone that starts at the point.</summary>
public enum BodyPoint
{
    Nose = 0, LeftEar = 7, RightEar = 8,
    LeftUpperArm = 11, RightUpperArm, LeftLowerArm, RightLowerArm, LeftHand, RightHand,
    LeftUpperLeg = 23, RightUpperLeg, LeftLowerLeg, RightLowerLeg, LeftFoot, RightFoot,
}

/// <summary>Indices into the face landmarks. "Rip" is the outer edge of the lips, and "Mouse" the inner one.</summary>
public enum FacePoint
{
    NoseTop = 1, NoseBottom = 2, Top = 10, Bottom = 152, Left = 454, Right = 234,
    LeftEyeTop = 386, LeftEyeBottom = 374, RightEyeTop = 159, RightEyeBottom = 145,
    RipTop = 0, RipBottom = 17, RipLeft = 291, RipRight = 61, MouseTop = 13, MouseBottom = 14,
}

/// <summary>Indices into the hand landmarks: the wrist, then each finger from its root to its tip.</summary>
public enum HandPoint
{
    Wrist,
    Thumb0, Thumb1, Thumb2, Thumb3,
    IndexFinger0, IndexFinger1, IndexFinger2, IndexFinger3,
    MiddleFinger0, MiddleFinger1, MiddleFinger2, MiddleFinger3,
    RingFinger0, RingFinger1, RingFinger2, RingFinger3,
    Pinky0, Pinky1, Pinky2, Pinky3,
}
