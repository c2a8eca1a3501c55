/*
 * Supplies tests with figures and with ways to pose them, either by sending engine commands or by
 * turning joints directly. A test typically adds an actor, plays a pose and takes a snapshot of
 * joint rotations, then acts and compares the snapshot with the joints as they are now. Commands
 * are followed by frames in which the engine can work on them, whereas direct changes to
 * transforms are reported separately to become an undo step.
 */
using System.Numerics;
using Google.Protobuf;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Tovix3.Tools;
using Xunit;
using static Tovix3.PlayPose.Types;

namespace Tovix.Tests;

/// <summary>Base of tests with figures: adds them, poses them, and compares poses joint by joint.</summary>
public abstract class FigureTest : SceneFileTest
{
    protected static ArchiveActor AddActor(string id = "mira", Vector3 at = default)
    {
        // The array fixes who was there before the command; a query still unevaluated would run
        // only inside Except and could already contain the newcomer. Single then fails if the
        // command added none or several.
        var before = All<ArchiveActor>().ToArray();
        Send(Method.AddActor, new AddActor { Id = id, Path = "ch/movable/" + id });
        Frames();
        var added = All<ArchiveActor>().Except(before).Single();
        added.Transform.Position = at;
        return added;
    }

    protected static void Play(string pose, PoseType type = PoseType.Body, string library = "basic", params ArchiveActor[] actors)
    {
        // The library name serves both as the package's id and as the end of its path, so "basic"
        // becomes "pose/ch/movable/basic". Without actors the list in the message is empty.
        Send(Method.PlayPose, new PlayPose
        {
            Id = library,
            Path = "pose/ch/movable/" + library,
            Pose = pose,
            Type = type,
            Actors = { actors.Select(static a => a.index) },
        });
        Frames(2);
    }

    /// <summary>Plays a jump from a package that stores a viewpoint for it.</summary>
    protected static void PlayWithView(ArchiveActor actor)
    {
        const string Id = "viewed";
        const string Folder = "pose/ch/movable/";
        var file = Path.Combine(PackagePaths.Cache, Folder, Id + ".txb");
        // The package is built once and then reused from the cache, so a change to its content
        // here has no effect while the old file exists.
        if (!System.IO.File.Exists(file))
        {
            var eye = new Vector3(1.7f, 0.35f, 4);
            var rotation = Maths.Look(new Vector3(0, 1.35f, 0) - eye, Vector3.UnitY);
            var view = new NodeTransform
            {
                Position = ProtocalTools.Vector3ToStruct(eye),
                Rotation = new() { X = rotation.X, Y = rotation.Y, Z = rotation.Z, W = rotation.W },
            };
            // The viewpoint is filed under the name of the pose that is played below; the two must
            // stay equal.
            var views = new PoseLib { List = { ["jumping"] = new PoseLibItem { Pose = new() { Nodes = { view } } } } };
            var poses = Package.Open(PackagePaths.Find(Folder + "basic")!)!.Load<byte[]>("basic.bytes")!;
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            System.IO.File.WriteAllBytes(file, new PackageWriter(Id)
                .AddBytes(Id + ".bytes", poses)
                .AddData(Id + ".asset", new PoseInfos { cameras = views.ToByteArray() })
                .ToBytes());
        }
        Play("jumping", library: Id, actors: actor);
    }

    /// <summary>Creates a pose found in no library: plays one, then rotates every joint slightly, including toes and neck.</summary>
    protected static void PoseByHand(ArchiveActor actor, int seed = 1, string from = "walking")
    {
        Play(from, actors: actor);
        // A fixed seed repeats the same turns on each run, and another seed gives a different pose
        // from the same start.
        var random = new Random(seed);
        foreach (var joint in Joints(actor))
        {
            var axis = Maths.Normal(new(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f, random.NextSingle() - 0.5f));
            joint.Turn(axis, 25 * random.NextSingle());
        }
        actor.rig.GetBindingNode(BonePath.Hips)!.Position += new Vector3(0.1f, -0.2f, 0.05f);
    }

    /// <summary>All rotatable joints, in bone order.</summary>
    protected static IEnumerable<Transform> Joints(ArchiveActor actor) =>
        actor.rig.fkNodes.Where(static n => !n.Key.IsTip()).OrderBy(static n => n.Key).Select(static n => n.Value);

    /// <summary>
    /// Local rotations leave out where the figure stands, so snapshots from different places can be
    /// compared. Two joints of the same name would make ToDictionary throw.
    /// </summary>
    protected static Dictionary<string, Quaternion> JointRotations(ArchiveActor actor) =>
        Joints(actor).ToDictionary(static j => j.Object.Name, static j => j.LocalRotation);

    protected static void AssertSamePose(Dictionary<string, Quaternion> expected, ArchiveActor actor, Func<string, bool>? of = null)
    {
        // Goes through the joints as they are now, so a name missing from the snapshot throws,
        // even one that the filter would skip.
        foreach (var (name, rotation) in JointRotations(actor))
        {
            var error = Maths.Angle(expected[name], rotation);
            if (of == null || of(name)) Assert.True(error < 0.01f, $"{name} is off by {error} degrees");
        }
    }

    /// <summary>
    /// A single joint turned by more than 5 degrees is enough.
    /// </summary>
    protected static void AssertPoseChanged(Dictionary<string, Quaternion> before, ArchiveActor actor) =>
        Assert.Contains(JointRotations(actor), joint => Maths.Angle(before[joint.Key], joint.Value) > 5);

    /// <summary>Makes direct changes one undo step, as if a command had made them.</summary>
    protected static void ReportEdit()
    {
        EngineChangeCom.Get.Report();
        Frames();
    }

    protected static Transform Bone(ArchiveActor actor, BonePath path) => actor.rig.GetBindingNode(path)!;

    /// <summary>Lets a bone carry an object, as a tap on the bone does.</summary>
    protected static void AttachTo(ArchiveBase item, ArchiveActor actor, BonePath bone)
    {
        // The slider names its bone by the actor's index and a path below the actor, so the path
        // must start at the actor's own transform.
        var path = TovixUtils.GetPath(Bone(actor, bone), actor.Transform);
        Send(Method.EditConstraintNode, new EditConstraintNode
        {
            TargetIndex = item.index,
            OperType = EditConstraintNode.Types.OperType.AddSlider,
            CstType = ConstraintType.CstParent,
            Node = new()
            {
                IsOn = true,
                CstType = ConstraintType.CstParent,
                Sliders = { new ConstraintSlider { CstIndex = actor.index, LocalPath = path, Value = 100 } },
            },
        });
        Frames(2);
    }

    /// <summary>Loads the asset library, in which poses look up their props.</summary>
    protected static void OpenLibrary()
    {
        LabAssetsTools.Init();
        Frames(10);
    }
}
