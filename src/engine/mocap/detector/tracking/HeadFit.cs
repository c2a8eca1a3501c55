using System.Numerics;
using Tovix.Platform;
using Pose = RuruzAdi.LandmarkIds.Pose;

namespace RuruzAdi.Vision;

/// <summary>Fits a rigid head to the 68 face points. The landmarks are points of that head, so they move as one.</summary>
sealed class HeadFit
{
    const int UpperInnerLip = 62;
    const int LowerInnerLip = 66;

    // All lengths are millimetres from the point between the eyes, for a head that faces the camera.
    const float NoseBaseY = 46;
    const float NoseToUpperLip = 15;
    const float ClosedLipGap = 3;
    const float WidestLipGap = 29;

    const float NoseBelowEars = 15 * Maths.Radians;

    // The points of a turned face crowd towards its front, so that it seems to be turned less: a profile by 45 degrees. A level head seems
    // to be bowed.
    const float MissingTurn = 0.2f;
    const float MissingTurnPerRadian = 0.7f;
    const float SeemingNod = 7 * Maths.Radians;

    // The retargeting opens the mouth once the lower lip is this many times as far from the nose as the upper lip.
    const float ClosedLipRatio = 2.3f;

    // The chin and the lower lip are left out, because they move with the jaw.
    static readonly (int Index, Vector3 Position)[] Template =
    [
        (27, new(0, -3, -14)), (28, new(0, 9, -22)), (29, new(0, 20, -30)), (30, new(0, 32, -38)),   // ridge of the nose
        (33, new(0, 46, -23)), .. Pair(31, 35, new(13, 42, -14)),   // base of the nose
        (51, new(0, 61, -22)), .. Pair(48, 54, new(27, 68, -2)),   // upper lip
        .. Pair(36, 45, new(45, 0, 8)), .. Pair(39, 42, new(18, 1, 0)),   // eyes
        .. Pair(17, 26, new(57, -15, 12)), .. Pair(21, 22, new(12, -18, -14)),   // brows
        .. Pair(0, 16, new(73, 4, 62)), .. Pair(2, 14, new(68, 44, 60)),   // outline
    ];

    readonly KeyPoint[] face;
    readonly Matrix4x4 headToPicture;
    readonly float pixelsPerMm;

    public HeadFit(KeyPoint[] face)
    {
        this.face = face;
        (headToPicture, pixelsPerMm) = Fit(face);
    }

    /// <summary>How far the mouth is open, from 0 to 1.</summary>
    public float MouthOpening
    {
        get
        {
            var gap = Vector2.Distance(face[UpperInnerLip].Position, face[LowerInnerLip].Position) / pixelsPerMm;
            return Math.Clamp((gap - ClosedLipGap) / (WidestLipGap - ClosedLipGap), 0, 1);
        }
    }

    /// <summary>Where a point of the template is on this face as seen from the front, in millimetres, with y pointing down.</summary>
    public Vector2 FromFront(int point)
    {
        var depth = Array.Find(Template, part => part.Index == point).Position.Z;
        var inPicture = face[point].Position - Vector3.Transform(new(0, 0, depth), headToPicture).AsVector2();
        Matrix3x2.Invert(new(headToPicture.M11, headToPicture.M12, headToPicture.M21, headToPicture.M22, 0, 0), out var pictureToFront);
        return Vector2.Transform(inPicture, pictureToFront);
    }

    /// <summary>The face list of <see cref="Detection"/>.</summary>
    /// <param name="leanOfCamera">How far the camera looked down, in radians.</param>
    public Landmark[] Landmarks(int pictureWidth, int pictureHeight, float leanOfCamera = 0)
    {
        var turn = MathF.Atan2(headToPicture.M13, headToPicture.M33);
        var missingTurn = turn * (MissingTurn + MissingTurnPerRadian * MathF.Abs(turn));
        var headToFitted = Matrix4x4.CreateRotationX(-SeemingNod) * Matrix4x4.CreateRotationY(-missingTurn);
        // A camera that looks up sees the head from below. One that looks down at a whole body is about as high as the head.
        var upright = Matrix4x4.CreateRotationX(-MathF.Min(0, leanOfCamera), headToPicture.Translation);
        return Landmarks(headToFitted * headToPicture * upright, MouthOpening, pictureWidth, pictureHeight);
    }

    /// <summary>The same for a bowed or turned head whose face is not seen. Null without its nose and an ear.</summary>
    /// <param name="body">The body list of <see cref="Detection"/>.</param>
    public static Landmark[]? LandmarksOfHead(Landmark[] body, int pictureWidth, int pictureHeight)
    {
        var (nose, leftEar, rightEar) = (body[Pose.NOSE], body[Pose.LEFT_EAR], body[Pose.RIGHT_EAR]);
        if (nose.Visibility <= 0 || MathF.Max(leftEar.Visibility, rightEar.Visibility) <= 0) return null;
        var x = Vector3.Normalize(leftEar.Position - rightEar.Position);
        var fromNose = (leftEar.Position + rightEar.Position) / 2 - nose.Position;
        fromNose = Vector3.Normalize(fromNose - x * Vector3.Dot(fromNose, x));
        // The nose is a little lower than the ears.
        var (sin, cos) = MathF.SinCos(NoseBelowEars);
        var y = Vector3.Cross(fromNose, x) * cos - fromNose * sin;
        var z = Vector3.Cross(x, y);
        return Landmarks(new(x.X, x.Y, x.Z, 0, y.X, y.Y, y.Z, 0, z.X, z.Y, z.Z, 0, 0, 0, 0, 1), 0, pictureWidth, pictureHeight);
    }

    // The lower lip is placed by the opening: measured lips would leave thick ones open and thin ones shut.
    static Landmark[] Landmarks(Matrix4x4 headToPicture, float mouthOpening, int pictureWidth, int pictureHeight)
    {
        (int Index, Vector3 Position)[] points =
        [
            (10, new(0, -60, 0)),   // forehead
            (152, new(0, 115, 0)),   // chin
            .. Pair(234, 454, new(73, 20, 62)),   // cheeks
            (2, new(0, NoseBaseY, -23)),
            (0, new(0, NoseBaseY + NoseToUpperLip, -23)),
            (17, new(0, NoseBaseY + (ClosedLipRatio + mouthOpening) * NoseToUpperLip, -23)),
        ];
        var pictureSize = new Vector3(pictureWidth, pictureHeight, pictureWidth);
        var landmarks = new Landmark[Detection.FacePoints];
        foreach (var (index, position) in points) landmarks[index] = new(Vector3.Transform(position, headToPicture) / pictureSize);
        return landmarks;
    }

    static (int, Vector3)[] Pair(int right, int left, Vector3 leftPosition) =>
        [(right, leftPosition with { X = -leftPosition.X }), (left, leftPosition)];

    /// <summary>Solves for an affine camera by least squares, then makes its two axes orthonormal.</summary>
    static (Matrix4x4 HeadToPicture, float PixelsPerMm) Fit(KeyPoint[] face)
    {
        var templateCenter = Vector3.Zero;
        var faceCenter = Vector2.Zero;
        foreach (var (index, position) in Template)
        {
            templateCenter += position / Template.Length;
            faceCenter += face[index].Position / Template.Length;
        }

        var covariance = new Matrix4x4 { M44 = 1 };
        var x = Vector3.Zero;
        var y = Vector3.Zero;
        foreach (var (index, position) in Template)
        {
            var inHead = position - templateCenter;
            var inPicture = face[index].Position - faceCenter;
            for (var row = 0; row < 3; row++)
                for (var column = 0; column < 3; column++)
                    covariance[row, column] += inHead[row] * inHead[column];
            x += inHead * inPicture.X;
            y += inHead * inPicture.Y;
        }
        Matrix4x4.Invert(covariance, out var inverse);
        x = Vector3.Transform(x, inverse);
        y = Vector3.Transform(y, inverse);
        var scale = (x.Length() + y.Length()) / 2;

        // Not Gram-Schmidt, which would keep one axis and put all the error on the other.
        var bisector = Vector3.Normalize(Vector3.Normalize(x) + Vector3.Normalize(y));
        var across = Vector3.Normalize(Vector3.Normalize(x) - Vector3.Normalize(y));
        x = Vector3.Normalize(bisector + across);
        y = Vector3.Normalize(bisector - across);
        var z = Vector3.Cross(x, y);
        var rotation = new Matrix4x4(x.X, y.X, z.X, 0, x.Y, y.Y, z.Y, 0, x.Z, y.Z, z.Z, 0, 0, 0, 0, 1);
        var centered = Matrix4x4.CreateTranslation(-templateCenter) * rotation * Matrix4x4.CreateScale(scale);
        return (centered * Matrix4x4.CreateTranslation(new(faceCenter, 0)), scale);
    }
}
