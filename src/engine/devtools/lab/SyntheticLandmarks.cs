using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using static RuruzAdi.LandmarkIds.Pose;

namespace Tovix3;

/// <summary>Landmarks of an imaginary performer who faces the camera, in the detector's coordinates. Amounts run from 0 to 1.</summary>
static class SyntheticLandmarks
{
    /// <param name="wave">How high the left arm is raised. The right arm hangs.</param>
    /// <param name="step">How high the right knee is raised.</param>
    public static Landmark[] Body(float wave, float step)
    {
        var body = new Landmark[Detection.BodyPoints];
        body[NOSE] = new(new(0, -0.66f, -0.04f));
        AddSide(body, isLeft: true, armDegrees: 10 + wave * 110, thighDegrees: 0);
        AddSide(body, isLeft: false, armDegrees: 15, thighDegrees: step * 80);
        return body;
    }

    /// <summary>A hand whose fingers point up when it is open.</summary>
    public static Groups.HandPoints Hand(float grip)
    {
        var hand = new Groups.HandPoints();
        foreach (var (finger, (first, last)) in HandResolver.Fingers.Index())
        {
            var isThumb = finger == 0;
            hand.Data[first] = isThumb ? new(-0.03f, -0.03f, 0) : new((finger - 2.5f) * 0.02f, -0.09f, 0);
            var direction = isThumb ? Maths.Normal(hand.Data[first]) : -Vector3.UnitY;
            for (var joint = first; joint < last; joint++)
            {
                direction = direction.Rotated(Maths.AngleAxis(grip * (isThumb ? 25 : 70), Vector3.UnitX));
                hand.Data[joint + 1] = hand.Data[joint] + direction * 0.03f;
            }
        }
        return hand;
    }

    /// <summary>The points of the left eye, by their index in the face mesh. The eye is one unit wide.</summary>
    public static Vector3 Eye(int index, float opening, float gaze) => Array.IndexOf(FacePoints.LeftEyeEAR, index) switch
    {
        0 => Vector3.Zero,
        1 => Vector3.UnitX,
        2 => new(0.5f, -0.2f * opening, 0),
        3 => new(0.5f, 0.2f * opening, 0),
        _ => new(gaze, 0, 0),
    };

    // Each right landmark follows its left twin.
    static void AddSide(Landmark[] body, bool isLeft, float armDegrees, float thighDegrees)
    {
        Vector3 Add(int leftIndex, Vector3 position)
        {
            body[isLeft ? leftIndex : leftIndex + 1] = new(isLeft ? position : position with { X = -position.X });
            return position;
        }
        static Vector3 Sideways(float degrees) => Vector3.UnitY.Rotated(Maths.AngleAxis(-degrees, Vector3.UnitZ));

        var elbow = Add(LEFT_ELBOW, Add(LEFT_SHOULDER, new(0.18f, -0.48f, 0)) + Sideways(armDegrees) * 0.28f);
        var forearm = Maths.Normal(Sideways(armDegrees * 1.3f) - Vector3.UnitZ * 0.4f);
        var wrist = Add(LEFT_WRIST, elbow + forearm * 0.25f);
        Add(LEFT_INDEX, wrist + forearm * 0.09f);
        Add(LEFT_THUMB, wrist + forearm * 0.05f - Vector3.UnitZ * 0.04f);

        var thigh = Vector3.UnitY.Rotated(Maths.AngleAxis(-thighDegrees, Vector3.UnitX));
        var knee = Add(LEFT_KNEE, Add(LEFT_HIP, new(0.09f, 0, 0)) + thigh * 0.42f);
        var ankle = Add(LEFT_ANKLE, knee + Vector3.UnitY * 0.42f);
        Add(LEFT_FOOT_INDEX, ankle + new Vector3(0, 0.07f, -0.14f));
    }
}
