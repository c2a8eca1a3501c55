/*
 * Names positions in the landmark arrays. Pose numbers run from 0 to 32 and Hand numbers from 0 to
 * 20, filling the lengths BodyPoints and HandPoints of Detection. The two sets are separate: 0 is
 * the nose in one and the wrist in the other, so a number is only good for its own kind of array.
 */
namespace RuruzAdi;

/// <summary>The order of the points in the detector's body and hand lists.</summary>
public static class LandmarkIds
{
    public static class Pose
    {
        public const int NOSE = 0;
        public const int LEFT_EYE_INNER = 1;
        public const int LEFT_EYE = 2;
        public const int LEFT_EYE_OUTER = 3;
        public const int RIGHT_EYE_INNER = 4;
        public const int RIGHT_EYE = 5;
        public const int RIGHT_EYE_OUTER = 6;
        /// <summary>
        /// From here on a left point is odd and its right counterpart is the next number, as with
        /// shoulders 11 and 12; the eye points above lie three apart.
        /// </summary>
        public const int LEFT_EAR = 7;
        public const int RIGHT_EAR = 8;
        public const int MOUTH_LEFT = 9;
        public const int MOUTH_RIGHT = 10;
        public const int LEFT_SHOULDER = 11;
        public const int RIGHT_SHOULDER = 12;
        public const int LEFT_ELBOW = 13;
        public const int RIGHT_ELBOW = 14;
        public const int LEFT_WRIST = 15;
        public const int RIGHT_WRIST = 16;
        public const int LEFT_PINKY = 17;
        public const int RIGHT_PINKY = 18;
        public const int LEFT_INDEX = 19;
        public const int RIGHT_INDEX = 20;
        public const int LEFT_THUMB = 21;
        public const int RIGHT_THUMB = 22;
        public const int LEFT_HIP = 23;
        public const int RIGHT_HIP = 24;
        public const int LEFT_KNEE = 25;
        public const int RIGHT_KNEE = 26;
        public const int LEFT_ANKLE = 27;
        public const int RIGHT_ANKLE = 28;
        public const int LEFT_HEEL = 29;
        public const int RIGHT_HEEL = 30;
        public const int LEFT_FOOT_INDEX = 31;
        public const int RIGHT_FOOT_INDEX = 32;
    }

    /// <summary>
    /// Both hands use these numbers, so the array tells the side. After the wrist, each finger
    /// takes four in a row from base to tip: joint j of finger f, both counted from 0, is 1 + 4f +
    /// j, which puts the ring finger's tip at 1 + 12 + 3 = 16.
    /// </summary>
    public static class Hand
    {
        public const int WRIST = 0;
        public const int THUMB_CMC = 1;
        public const int THUMB_MCP = 2;
        public const int THUMB_IP = 3;
        public const int THUMB_TIP = 4;
        public const int INDEX_FINGER_MCP = 5;
        public const int INDEX_FINGER_PIP = 6;
        public const int INDEX_FINGER_DIP = 7;
        public const int INDEX_FINGER_TIP = 8;
        public const int MIDDLE_FINGER_MCP = 9;
        public const int MIDDLE_FINGER_PIP = 10;
        public const int MIDDLE_FINGER_DIP = 11;
        public const int MIDDLE_FINGER_TIP = 12;
        public const int RING_FINGER_MCP = 13;
        public const int RING_FINGER_PIP = 14;
        public const int RING_FINGER_DIP = 15;
        public const int RING_FINGER_TIP = 16;
        public const int PINKY_MCP = 17;
        public const int PINKY_PIP = 18;
        public const int PINKY_DIP = 19;
        public const int PINKY_TIP = 20;
    }
}
