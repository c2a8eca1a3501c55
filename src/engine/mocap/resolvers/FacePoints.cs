using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Indices of the eyes in a face mesh of 478 landmarks, and measurements taken from them.</summary>
public static class FacePoints
{
    // Positions within an iris table.
    public const int IrisCenter = 0;
    public const int IrisLeft = 1;
    public const int IrisUp = 2;
    public const int IrisDown = 3;
    public const int IrisRight = 4;

    public static readonly int[] LeftEye = [263, 466, 388, 387, 386, 385, 384, 398, 362, 382, 381, 380, 374, 373, 390, 249];
    public static readonly int[] RightEye = [133, 173, 157, 158, 159, 160, 161, 246, 33, 7, 163, 144, 145, 153, 154, 155];
    public static readonly int[] RightEyeIris = [468, 469, 470, 471, 472];
    public static readonly int[] LeftEyeIris = [473, 474, 475, 476, 477];

    // For the eye aspect ratio: two corners, the upper lid and the lower lid.
    public static readonly int[] LeftEyeEAR = [362, 263, 386, 374];
    public static readonly int[] RightEyeEAR = [33, 133, 159, 145];

    public static readonly int[] LeftEyeIrisPoint = [.. LeftEyeEAR[..2], LeftEyeIris[IrisCenter]];
    public static readonly int[] RightEyeIrisPoint = [.. RightEyeEAR[..2], RightEyeIris[IrisCenter]];

    /// <summary>The lid opening relative to the eye's width, from points in the order of <see cref="LeftEyeEAR"/>.</summary>
    public static float CalculateEyeAspectRatio(params ReadOnlySpan<Vector3> eye) =>
        Vector3.Distance(eye[2], eye[3]) / Vector3.Distance(eye[0], eye[1]);

    /// <summary>The iris's offset from the middle of the eye, in eye widths. X runs from the first corner to the second.</summary>
    public static Vector2 CalculateIrisPosition(int[] indices, Func<int, Vector3> positionOf)
    {
        var a = positionOf(indices[0]);
        var b = positionOf(indices[1]);
        var iris = positionOf(indices[2]);
        var closest = GetClosestPointOnLine(a, b, iris);
        var width = Vector3.Distance(a, b);
        var sign = IsClockwise(a, b, iris) ? -1 : 1;
        return new(Vector3.Distance(a, closest) / width - 0.5f, sign * Vector3.Distance(closest, iris) / width);
    }

    /// <summary>The closest point on the segment from a to b.</summary>
    public static Vector3 GetClosestPointOnLine(Vector3 a, Vector3 b, Vector3 point)
    {
        var direction = Maths.Normal(b - a);
        return a + direction * Math.Clamp(Vector3.Dot(point - a, direction), 0, Vector3.Distance(a, b));
    }

    /// <summary>Considers only X and Y.</summary>
    public static bool IsClockwise(Vector3 a, Vector3 b, Vector3 c) => Vector3.Cross(b - a, c - a).Z < 0;
}
