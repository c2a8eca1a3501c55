using System.Numerics;
using RuruzAdi;
using RuruzAdi.Vision;
using Tovix.Platform;
using Tovix3;

namespace Tovix.Benchmarks;

/// <summary>Photographs figures for motion capture, and compares what is detected with their true joints.</summary>
static class Studio
{
    /// <summary>The links of <see cref="LinkModel.Body"/> that are limbs come first.</summary>
    public const int LimbCount = 8;

    public static readonly string[] LibraryPoses =
    [
        "relaxed", "armsCrossed", "handsOnHips", "thinking", "waving", "pointing", "onChair", "kneesHugged", "crossLegged", "leaningBack",
        "walking", "running", "jumping", "kicking", "throwing", "dancing", "cheering", "crying", "startled", "bowing",
    ];

    // Nose, eyes and ears, in metres from the head's joint.
    static readonly Vector3[] HeadPoints =
        [new(0, 0.03f, 0.11f), new(-0.03f, 0.06f, 0.08f), new(0.03f, 0.06f, 0.08f), new(-0.07f, 0.06f, 0), new(0.07f, 0.06f, 0)];

    static readonly BonePath[] BodyJoints =
    [
        BonePath.LeftArm, BonePath.RightArm, BonePath.LeftForeArm, BonePath.RightForeArm, BonePath.LeftHand, BonePath.RightHand,
        BonePath.LeftUpLeg, BonePath.RightUpLeg, BonePath.LeftLeg, BonePath.RightLeg, BonePath.LeftFoot, BonePath.RightFoot,
    ];

    public static Camera NewCamera()
    {
        var camera = new SceneObject("studio").Add<Camera>(static c => c.Enabled = false);
        camera.FieldOfView = Shot.FieldOfView;
        camera.Mask = LayerCom.Get.cameraMain.Mask;
        camera.Hooks = false;
        camera.Background = new(0.7f, 0.75f, 0.8f, 1);
        return camera;
    }

    /// <summary>Puts the camera at the height of the target, moved from the figure's front towards its right side by that angle.</summary>
    public static void Aim(this Camera camera, ArchiveActor actor, Vector3 target, float distance, float degrees)
    {
        var direction = Vector3.Transform(actor.Transform.Forward, Maths.AngleAxis(degrees, Vector3.UnitY));
        camera.Transform.Position = target + direction * distance;
        camera.Transform.LookAt(target);
    }

    public static void AimAtBody(this Camera camera, ArchiveActor actor, float degrees) =>
        camera.Aim(actor, actor.rig.GetBindingNode(BonePath.Spine)!.Position, distance: 3.4f, degrees);

    public static Pixels Photograph(this Camera camera, int width = 640, int height = 480, Quality? quality = null)
    {
        var previous = Quality.Fixed;
        Quality.Fixed = quality ?? Quality.Moving;
        var target = camera.Target = RenderTexture.Take(width, height, Format.Byte);
        Drawing.Render(camera);
        var picture = target.Read();
        camera.Target = null;
        target.Release();
        Quality.Fixed = previous;
        return picture;
    }

    /// <summary>The points of <see cref="LinkModel.Body"/> in the axes of the detector.</summary>
    public static Vector3[] TruePoints(ArchiveActor actor, Camera camera)
    {
        var head = actor.rig.GetBindingNode(BonePath.Head)!;
        var points = HeadPoints.Select(head.ToWorld).Concat(BodyJoints.Select(joint => actor.rig.GetBindingNode(joint)!.Position));
        return [.. points.Select(point => camera.Transform.ToLocal(point) * new Vector3(1, -1, 1))];
    }

    /// <summary>The angle between the true and the detected direction of each visible segment of the arms and legs.</summary>
    public static IEnumerable<float> LimbErrors(Vector3[] truth, Landmark[] body) =>
        from link in LinkModel.Body.Links.Take(LimbCount)
        let start = body[LandmarkLifter.BodyLandmarks[link.From]]
        let end = body[LandmarkLifter.BodyLandmarks[link.To]]
        where start.Visibility > 0 && end.Visibility > 0
        select Maths.Angle(truth[link.To] - truth[link.From], end.Position - start.Position);
}
