/*
 * Builds a figure with its rig from the library and offers the steps and measurements that tests
 * of posing share. A test runs inside Run, gets its rig from CreateRig, takes a Snapshot, moves
 * handles with Drag or Move, and compares the result through MaxDistance or MaxAngle. The rig
 * becomes the target of the shared OptModelIkCom, so the figure created last is the one being
 * posed.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>The base class for tests that pose a real figure the way the gizmo does.</summary>
public abstract class RigTest : EngineTest
{
    protected const float Millimetre = 1e-3f;

    /// <summary>Runs a test with the cameras disabled, which makes frames about a hundred times faster.</summary>
    protected static new void Run(Action test) => EngineTest.Run(() =>
    {
        var cameras = SceneObject.All<Camera>();
        foreach (var camera in cameras) camera.Enabled = false;
        // The cameras come back even when the test throws, so a failure does not leave them off
        // for the tests after it.
        try { test(); }
        finally { foreach (var camera in cameras) camera.Enabled = true; }
    });

    /// <summary>Creates a figure with its arms hanging and makes it the one being posed.</summary>
    protected static IKComponent CreateRig(string id = "mira", Vector3 at = default, float yaw = 0)
    {
        var asset = TovixAsset.LoadFromFile(Path.Combine(Paths.Program, "library", $"ch/movable/{id}.txb"))!;
        var node = new SceneObject("node");
        var model = asset.GetModelResource()!.Copy(node.Transform);
        model.Add<TovixActor>().InitData(asset);
        var rig = model.Add<IKComponent>();
        rig.InitIk();
        // The parent node is placed instead of the model, whose own local transform stays free for
        // posing.
        node.Transform.Position = at;
        node.Transform.Euler = new(0, yaw, 0);
        OptModelIkCom.Get.SetTarget(model.Transform);
        Relax(rig);
        Frames(2);
        return rig;
    }

    /// <summary>
    /// Lowers the arms by 77 degrees and bends the elbows by 12, with opposite signs for left and
    /// right. Joints not named here keep the values just read from the rig.
    /// </summary>
    protected static void Relax(IKComponent rig)
    {
        var pose = rig.GetHumanPose();
        pose[HumanBone.LeftUpperArm] = new(0, 0, 77);
        pose[HumanBone.RightUpperArm] = new(0, 0, -77);
        pose[HumanBone.LeftLowerArm] = new(0, 12, 0);
        pose[HumanBone.RightLowerArm] = new(0, -12, 0);
        rig.SetHumanPose(pose);
        rig.AfterUpdatePose();
    }

    protected static Transform Handle(IKComponent rig, IKtype type) => rig.GetIK(type)!.Transform;
    protected static Transform Bone(IKComponent rig, BonePath path) => rig.GetBindingNode(path)!;

    /// <summary>Sets absolute poses relative to the start, because handles snap back to their bones after each frame.</summary>
    protected static void Move(Transform target, Vector3 offset, Vector3 euler = default, int frames = 5)
    {
        var from = target.Position;
        var rotation = target.Rotation;
        for (var i = 1; i <= frames; i++)
        {
            target.Position = from + offset * i / frames;
            // The turn stands on the left of the product, so it is applied after the starting
            // rotation and about the world's axes. Without an euler argument the rotation is left
            // alone.
            if (euler != default) target.Rotation = Maths.FromEuler(euler * i / frames) * rotation;
            Frames();
        }
    }

    /// <summary>
    /// Imitates a whole drag of the gizmo: the start and end callbacks must enclose the movement,
    /// and one more frame lets the end take effect.
    /// </summary>
    protected static void Drag(Transform target, Vector3 offset, Vector3 euler = default)
    {
        ModelSublineCom.Get.onStartOpt!(target);
        Move(target, offset, euler);
        ModelSublineCom.Get.onEndOpt!(target);
        Frames();
    }

    protected static void Drag(IKComponent rig, IKtype type, Vector3 offset, Vector3 euler = default) =>
        Drag(Handle(rig, type), offset, euler);

    /// <summary>Captures every joint's world position and local rotation.</summary>
    protected static Dictionary<BonePath, (Vector3 Position, Quaternion Rotation)> Snapshot(IKComponent rig) =>
        rig.fkNodes.ToDictionary(n => n.Key, n => (n.Value.Position, n.Value.LocalRotation));

    /// <summary>
    /// Without bones in within, all joints count. Otherwise only joints at or below one of the
    /// named bones do, and the rest add 0.
    /// </summary>
    protected static float MaxDistance(IKComponent rig, Dictionary<BonePath, (Vector3 Position, Quaternion Rotation)> since,
        params BonePath[] within) =>
        rig.fkNodes.Max(n => within.Length == 0 || within.Any(top => n.Value.IsWithin(Bone(rig, top)))
            ? (n.Value.Position - since[n.Key].Position).Length()
            : 0);

    /// <summary>
    /// Compares local rotations, so a joint that is merely carried along by its parent counts as
    /// unturned.
    /// </summary>
    protected static float MaxAngle(IKComponent rig, Dictionary<BonePath, (Vector3 Position, Quaternion Rotation)> since) =>
        rig.fkNodes.Max(n => Maths.Angle(n.Value.LocalRotation, since[n.Key].Rotation));

    /// <summary>
    /// The limits themselves fail, and so does a value that is not a number, here and in
    /// AssertGreater.
    /// </summary>
    protected static void AssertLess(float value, float limit, string what) =>
        Assert.True(value < limit, $"{what}: {value:g4}, not below {limit:g4}");
    protected static void AssertGreater(float value, float limit, string what) =>
        Assert.True(value > limit, $"{what}: {value:g4}, not above {limit:g4}");
}
