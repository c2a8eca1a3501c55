using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using static Tovix.Platform.HumanBone;

namespace Tovix.Tests;

/// <summary>
/// Stands in for the networks: it reports the landmarks that a perfect detector would find in a picture of a figure from the front.
/// A figure that follows it should end up as its mirror image.
/// </summary>
sealed class Performer : ILandmarkFinder
{
    /// <summary>Not square, so that confusing the units of the two axes shows.</summary>
    public static readonly Vector2 PictureSize = new(64, 32);

    static readonly HumanBone[] LimbRoots = [LeftUpperArm, RightUpperArm, LeftLowerArm, RightLowerArm, .. Range(LeftUpperLeg, 4)];

    public volatile Detection Seen = new();

    /// <summary>Reset it to let the detector take its time.</summary>
    public ManualResetEventSlim HasLooked { get; } = new(initialState: true);

    public Detection Find(Pixels picture, float seconds)
    {
        HasLooked.Wait();
        return Seen;
    }

    public void Dispose() { }

    /// <param name="mouth">From 0, closed, to 1.</param>
    public void Perform(ArchiveActor actor, float mouth = 0) => Seen = LandmarksOf(actor, mouth);

    public static Detection LandmarksOf(ArchiveActor actor, float mouth = 0)
    {
        var figure = actor.rig.Figure;
        return new(Body(figure), Face(figure, mouth),
            Hand(figure, LeftHand, LeftThumbProximal), Hand(figure, RightHand, RightThumbProximal));
    }

    /// <summary>The mean angle in degrees between the eight limb bones of a figure and those of another's mirror image.</summary>
    public static float LimbError(ArchiveActor original, ArchiveActor mirrored) =>
        LimbRoots.Average(bone => BoneError(original, mirrored, bone, bone + 2));

    /// <summary>The same for a figure that is not mirrored.</summary>
    public static float UnmirroredLimbError(ArchiveActor original, ArchiveActor other) => LimbRoots.Average(bone => Maths.Angle(
        At(original.rig.Figure, bone + 2) - At(original.rig.Figure, bone), At(other.rig.Figure, bone + 2) - At(other.rig.Figure, bone)));

    public static float BoneError(ArchiveActor original, ArchiveActor mirrored, HumanBone from, HumanBone to) => Maths.Angle(
        (At(original.rig.Figure, to) - At(original.rig.Figure, from)) * new Vector3(-1, 1, 1),
        At(mirrored.rig.Figure, to.Mirrored()) - At(mirrored.rig.Figure, from.Mirrored()));

    public static IEnumerable<HumanBone> Range(HumanBone first, int count) => Enumerable.Range(0, count).Select(i => first + i);

    static Vector3 At(Humanoid figure, HumanBone bone) => figure.Transform.ToLocal(figure.Bone(bone)!.Position);

    // The figure faces the camera, so its right is on the picture's left, and its front is near.
    static Landmark InMetres(Vector3 modelPoint) => new(-modelPoint);

    static Landmark InPicture(Vector3 modelPoint) => new(-modelPoint * new Vector3(1, PictureSize.X / PictureSize.Y, 1));

    static Landmark[] Body(Humanoid figure)
    {
        var list = new Landmark[Detection.BodyPoints];
        var hips = (At(figure, LeftUpperLeg) + At(figure, RightUpperLeg)) / 2;
        foreach (var bone in Range(LeftUpperArm, 6).Concat(Range(LeftUpperLeg, 6)))
            list[(int)Enum.Parse<BodyPoint>($"{bone}")] = InMetres(At(figure, bone) - hips);
        foreach (var (ear, x) in new[] { (BodyPoint.LeftEar, -0.07f), (BodyPoint.RightEar, 0.07f) })
            list[(int)ear] = InMetres(figure.Transform.ToLocal(figure.Bone(Head)!.ToWorld(new(x, 0.06f, 0))) - hips);
        return list;
    }

    static Landmark[] Face(Humanoid figure, float mouth)
    {
        var head = figure.Bone(Head)!;
        var headToModel = Quaternion.Inverse(figure.Transform.Rotation) * head.Rotation * Quaternion.Inverse(figure.Rest(head));
        (FacePoint Point, float X, float Y)[] points =
        [
            (FacePoint.Top, 0, 6), (FacePoint.Bottom, 0, -6), (FacePoint.Left, -5, 0), (FacePoint.Right, 5, 0),
            (FacePoint.NoseBottom, 0, 0), (FacePoint.RipTop, 0, -1), (FacePoint.RipBottom, 0, -2.3f - mouth),
        ];
        var list = new Landmark[Detection.FacePoints];
        foreach (var (point, x, y) in points) list[(int)point] = InPicture(Vector3.Transform(new Vector3(x, y, 0) / 100, headToModel));
        return list;
    }

    static Landmark[] Hand(Humanoid figure, HumanBone wrist, HumanBone thumb)
    {
        var points = new List<Vector3> { At(figure, wrist) };
        foreach (var finger in Range(thumb, 15).Chunk(3))
        {
            points.AddRange(finger.Select(bone => At(figure, bone)));
            points.Add(figure.Transform.ToLocal(figure.Bone(finger[2])!.Children[0].Position));
        }
        return [.. points.Select(InPicture)];
    }
}
