using System.Numerics;
using Tovix.Platform;
using Pose = RuruzAdi.LandmarkIds.Pose;

namespace RuruzAdi.Vision;

/// <summary>Turns the 2D points of the body and the hands into the 3D lists of <see cref="Detection"/>.</summary>
sealed class LandmarkLifter
{
    /// <summary>Over the longer side of the picture, for a usual webcam or telephone. Its exact value hardly matters.</summary>
    const float FocalLength = 0.95f;

    // The distance of the ears over the largest one between points of the head in the picture.
    const float EarsPerHead = 1.1f;
    // The lifter has never seen people who are upside down. They are lifted as if they stood.
    const float MaxLean = 100 * Maths.Radians;
    const float ShareOfSideView = 0.5f;   // The lifter takes only half of the angle into account.
    const int MinHeadPoints = 3;
    const float MaxMisfitMeters = 0.12f;

    /// <summary>The landmark of each point of <see cref="LinkModel.Body"/>.</summary>
    public static readonly int[] BodyLandmarks =
    [
        Pose.NOSE, Pose.LEFT_EYE, Pose.RIGHT_EYE, Pose.LEFT_EAR, Pose.RIGHT_EAR,
        Pose.LEFT_SHOULDER, Pose.RIGHT_SHOULDER, Pose.LEFT_ELBOW, Pose.RIGHT_ELBOW, Pose.LEFT_WRIST, Pose.RIGHT_WRIST,
        Pose.LEFT_HIP, Pose.RIGHT_HIP, Pose.LEFT_KNEE, Pose.RIGHT_KNEE, Pose.LEFT_ANKLE, Pose.RIGHT_ANKLE,
    ];

    readonly DepthLifter body = Load(LinkModel.Body);
    readonly DepthLifter hand = Load(LinkModel.Hand);

    /// <summary>Both shoulders must be among the visible points. Joints that were not seen get a likely place.</summary>
    /// <param name="isLevel">False for a photograph, whose camera may have looked down or up.</param>
    public Landmark[]? LiftBody(KeyPoint[] points, Pixels picture, bool isLevel = true) => LiftBody(points, picture, isLevel, out _);

    /// <param name="leanOfCamera">How far the camera seems to have looked down, in radians.</param>
    public Landmark[]? LiftBody(KeyPoint[] points, Pixels picture, bool isLevel, out float leanOfCamera)
    {
        leanOfCamera = 0;
        var leanOfBody = 0f;
        var center = new Vector2(picture.Width, picture.Height) / 2;
        var lean = DetectedPerson.LeanOfTrunk(points);
        var radians = MathF.Abs(lean) < MaxLean ? 0 : lean;
        var toUpright = Matrix3x2.CreateRotation(-radians);
        var centered = Array.ConvertAll(points, point => point with { Position = Vector2.Transform(point.Position - center, toUpright) });
        var focalLength = FocalLength * Math.Max(picture.Width, picture.Height);
        if (body.Lift(centered, focalLength) is not { } joints) return null;
        // The mean of two answers is better than either.
        var mirrored = body.Lift(LinkModel.Mirrored(centered), focalLength)!;
        for (var i = 0; i < joints.Length; i++)
            joints[i] = (joints[i] + mirrored[LinkModel.Mirrored(i)] * new Vector3(-1, 1, 1)) / 2;
        if (radians != 0) joints = Array.ConvertAll(joints, joint => Vector3.Transform(joint, Matrix4x4.CreateRotationZ(radians)));
        var metersPerPixel = MetersPerPixel(points, joints);
        // The lifter moves joints that it does not understand far away from where they are seen. It understands people who are upright.
        if (MathF.Abs(lean) > DetectedPerson.MaxLeanOfUpright && Misfit() > MaxMisfitMeters
            && AnatomicalLifter.Lift(Array.ConvertAll(points, point => point with { Position = point.Position - center })) is { } likely)
        {
            joints = likely;
            metersPerPixel = MetersPerPixel(points, joints);
        }
        if (!isLevel)
        {
            ShowArmsAsSeen(points, joints);
            ShowHeadAsSeen(points, joints);
            Stance.StraightenLegs(points, joints);
            leanOfBody = Stance.LeanOfCamera(points, joints);
            leanOfCamera = leanOfBody + Stance.StraightenTrunk(points, joints);
        }
        var hips = (joints[LinkModel.Hip] + joints[LinkModel.Hip + 1]) / 2;
        // Somebody at the side of the picture is seen at an angle, and the figure should look as they do.
        var toChest = (points[LinkModel.Shoulder].Position + points[LinkModel.Shoulder + 1].Position) / 2 - center;
        var turn = MathF.Atan2(toChest.X, focalLength) * ShareOfSideView;
        var toFront = Matrix4x4.CreateRotationY(-turn) * Matrix4x4.CreateRotationX(-leanOfBody);
        var landmarks = new Landmark[Detection.BodyPoints];
        for (var i = 0; i < points.Length; i++)
        {
            var visibility = points[i].IsVisible ? 1 : IsInPicture(joints[i]) ? 0 : -1;
            landmarks[BodyLandmarks[i]] = new(Vector3.Transform(joints[i] - hips, toFront) * metersPerPixel, visibility);
        }
        SpreadEars(landmarks, KeyPoint.VisiblePositions(points.Take(LinkModel.Shoulder)), metersPerPixel);
        return landmarks;

        bool IsInPicture(Vector3 joint) => Crop.IsInside(picture, Project(joint), border: 0);

        Vector2 Project(Vector3 joint) => joint.AsVector2() / DepthLifter.Perspective(joint.Z, focalLength) + center;

        float Misfit() => metersPerPixel * MathF.Sqrt(points.Zip(joints).Skip(LinkModel.Shoulder).Where(static pair => pair.First.IsVisible)
            .Average(pair => Vector2.DistanceSquared(pair.First.Position, Project(pair.Second))));
    }

    /// <summary>
    /// The lifter moves hands to where they are usual, and expects the perspective of a webcam. A photograph is copied better if its figure
    /// looks the same from the front.
    /// </summary>
    static void ShowArmsAsSeen(KeyPoint[] points, Vector3[] joints)
    {
        for (var joint = LinkModel.Elbow; joint < LinkModel.Hip; joint++)
        {
            var shoulder = LinkModel.Shoulder + (joint - LinkModel.Shoulder) % 2;
            if (!points[joint].IsVisible) continue;
            var seen = joints[shoulder].AsVector2() + points[joint].Position - points[shoulder].Position;
            joints[joint] = new(seen, joints[joint].Z);
        }
    }

    /// <summary>Otherwise a hand at the chin would miss it. The head keeps its direction.</summary>
    static void ShowHeadAsSeen(KeyPoint[] points, Vector3[] joints)
    {
        var offsets = points.Zip(joints, static (point, joint) => point.Position - joint.AsVector2()).ToArray();
        var head = offsets.Where((_, i) => i < LinkModel.Shoulder && points[i].IsVisible).ToArray();
        if (head.Length == 0) return;
        var offset = head.Aggregate(Vector2.Add) / head.Length - (offsets[LinkModel.Shoulder] + offsets[LinkModel.Shoulder + 1]) / 2;
        for (var i = 0; i < LinkModel.Shoulder; i++) joints[i] += new Vector3(offset, 0);
    }

    static float MetersPerPixel(KeyPoint[] points, Vector3[] joints)
    {
        var links = Array.FindAll(LinkModel.Body.Links, link => link.IsVisible(points));
        return links.Sum(static link => link.Meters) / links.Sum(link => Vector3.Distance(joints[link.From], joints[link.To]));
    }

    /// <summary>The lifter gives everybody the head of an adult, but that of a child is larger for its body.</summary>
    static void SpreadEars(Landmark[] body, Vector2[] head, float metersPerPixel)
    {
        if (head.Length < MinHeadPoints) return;
        var size = head.Max(point => head.Max(other => Vector2.Distance(point, other))) * metersPerPixel;
        var (left, right) = (body[Pose.LEFT_EAR], body[Pose.RIGHT_EAR]);
        var middle = (left.Position + right.Position) / 2;
        var toLeft = Maths.Normal(left.Position - right.Position) * size * EarsPerHead / 2;
        body[Pose.LEFT_EAR] = left with { Position = middle + toLeft };
        body[Pose.RIGHT_EAR] = right with { Position = middle - toLeft };
    }

    /// <summary>Null unless every point is visible: the retargeting of fingers does not look at visibility.</summary>
    public Landmark[]? LiftHand(KeyPoint[] points, bool isLeft, Pixels picture)
    {
        if (!points.All(static point => point.IsVisible)) return null;
        // The lifter knows only left hands.
        var mirror = isLeft ? 1 : -1;
        var asLeft = Array.ConvertAll(points, point => point with { Position = point.Position * new Vector2(mirror, 1) });
        if (hand.Lift(asLeft, float.PositiveInfinity) is not { } lifted) return null;
        var wristDepth = Vector3.UnitZ * lifted[LandmarkIds.Hand.WRIST].Z;
        var scale = new Vector3(mirror * picture.Width, picture.Height, picture.Width);
        return Array.ConvertAll(lifted, position => new Landmark((position - wristDepth) / scale));
    }

    static DepthLifter Load(LinkModel model)
    {
        var lifter = new DepthLifter(model);
        using var file = File.OpenRead(Path.Combine(NetworkFinder.ShippedWeights, model.FileName));
        lifter.Network.Load(file);
        return lifter;
    }
}
