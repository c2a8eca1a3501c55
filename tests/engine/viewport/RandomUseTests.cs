/*
 * Sends random gestures to a scene with two figures and three props, and checks after each one
 * that no error was logged, that positions are finite and that joints stay still without input.
 * PerformRandomGesture sends one gesture and returns a description of it, which goes into a log
 * that the failure messages quote. JointPositions is taken before and after each span in which
 * nothing may move. All choices come from one seeded generator, so adding or reordering a random
 * call changes every gesture after it.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>A fuzz test: random taps, drags and key presses on figures and props.</summary>
public sealed class RandomUseTests : FigureTest
{
    const float ToleranceMetres = 0.002f;

    /// <summary>
    /// W, E and R are listed twice, so each is drawn in 2 of 11 key presses and each other key in 1
    /// of 11.
    /// </summary>
    static readonly Key[] Keys = [Key.W, Key.E, Key.R, Key.W, Key.E, Key.R, Key.T, Key.N, Key.M, Key.F, Key.Escape];

    static Camera ViewCamera => LayerCom.Get.mainCamera;

    static void SendPointer(InputKind kind, Vector2 at, int button = 0)
    {
        Input.Send(new() { Kind = kind, Position = at, Button = button });
        Frames();
    }

    [Theory]
    [InlineData(1, 250)]
    public void Random_input_causes_no_errors_and_no_unprompted_joint_movement(int seed, int gestures) => Run(() =>
    {
        List<ArchiveActor> figures = [AddActor("mira"), AddActor("tomo", new(0.8f, 0, 0.3f))];
        foreach (var id in (string[])["chair", "ball", "table"]) Send(Method.AddProp, new AddProp { Id = id, Path = "pro/" + id });
        Frames(60);
        ViewCamera.Transform.Position = new(0.4f, 1.3f, 4);
        ViewCamera.Transform.LookAt(new(0.4f, 0.9f, 0));
        InputCom.Get.UpdateCameraAngleData();
        var random = new Random(seed);
        var log = new List<string>();
        // Errors that were logged before the first gesture are the baseline and do not fail the
        // test.
        var errors = Log.Recent.Count(static l => l.Kind == LogKind.Error);
        try
        {
            for (var i = 0; i < gestures; i++)
            {
                // Gestures 0, 10, 20 and so on are rendered, 25 of the 250. Input and frames go on
                // for the others.
                ViewCamera.Enabled = i % 10 == 0;   // rendering would take nine tenths of the test's time
                var before = JointPositions(figures);
                log.Add(PerformRandomGesture(random, figures));
                log[^1] += $" -> {ModelSublineCom.Get.targetObj?.Object.Name} {ModelSublineCom.Get.transformType}";
                Frames(2);
                // Only a tap is held to this, because a drag, a key or an undo may rightly move
                // joints.
                if (log[^1].StartsWith("tap")) AssertUnmoved(before, figures, log, "jumps at a tap");
                AssertValid(figures, log, ref errors);
                // Taken anew, so that movement caused by the gesture is not counted. In the next
                // three frames there is no input that could explain any.
                before = JointPositions(figures);
                Frames(3);
                AssertUnmoved(before, figures, log, "moves by itself");
            }
        }
        finally
        {
            // Ends a press that an exception may have cut off before its release. The messages
            // below leave their values unset, so they go out as the protobuf defaults and clear
            // the random modes and snapping.
            Input.Send(new() { Kind = InputKind.Cancel });
            ViewCamera.Enabled = true;
            Send(Method.SetSelectionMode, new SetSelectionMode());
            Send(Method.EditSublineInfo, new EditSublineInfo { OperType = EditSublineInfo.Types.OperType.SetMagnetismType });
            Send(Method.EditSublineInfo, new EditSublineInfo { OperType = EditSublineInfo.Types.OperType.SetIsAdjAxis });
            ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: false);
            Frames(5);
        }
    });

    static string PerformRandomGesture(Random random, List<ArchiveActor> figures)
    {
        // Most presses land near a joint, where there is something to pick.
        Vector2 RandomPosition()
        {
            var size = ViewCamera.SizePx;
            var joints = figures[random.Next(figures.Count)].rig.fkNodes.Values.ToArray();
            var pixel = ViewCamera.ToPixel(joints[random.Next(joints.Length)].Position);
            // Six of ten positions lie within 4 pixels of a joint, since the upper bound of Next
            // is exclusive. The rest, and joints whose Z is not positive, give way to a random
            // pixel.
            var position = random.Next(10) < 6 && pixel.Z > 0
                ? new Vector2(pixel.X + random.Next(-4, 5), pixel.Y + random.Next(-4, 5))
                : new(random.Next((int)size.X), random.Next((int)size.Y));
            // A joint can lie outside the picture, so the position is brought back to its nearest
            // pixel.
            return Vector2.Clamp(position, Vector2.Zero, size - Vector2.One);
        }
        // The arms are tried in order, so the share of each is the distance from the limit before
        // it: 35 taps, 50 drags, 2 wheel turns, 6 keys, 3 history steps, 2 selection modes, 1 snap
        // and 1 space in 100.
        switch (random.Next(100))
        {
            case < 35:
                var tapped = RandomPosition();
                SendPointer(InputKind.Down, tapped);
                SendPointer(InputKind.Up, tapped);
                return $"tap {tapped}";
            case < 85:
                var from = RandomPosition();
                var to = RandomPosition();
                // One drag in 15 draws its button from 0 to 2, so about 4 in 100 use another
                // button than 0.
                var button = random.Next(15) == 0 ? random.Next(3) : 0;
                // Two of three drags are cut to 30 percent of their length.
                if (random.Next(3) > 0) to = Vector2.Lerp(from, to, 0.3f);
                SendPointer(InputKind.Down, from, button);
                for (var i = 1; i <= 4; i++) SendPointer(InputKind.Move, Vector2.Lerp(from, to, i / 4f));
                SendPointer(InputKind.Up, to, button);
                return $"drag {from} {to} {button}";
            case < 87:
                Input.Send(new() { Kind = InputKind.Wheel, Position = RandomPosition(), Wheel = new(0, random.Next(-2, 3)) });
                return "wheel";
            case < 93:
                var key = Keys[random.Next(Keys.Length)];
                Input.Send(new() { Kind = InputKind.KeyDown, Key = key });
                // The key stays down for one frame, so that the press and the release are not
                // handled in the same one.
                Frames();
                Input.Send(new() { Kind = InputKind.KeyUp, Key = key });
                return key.ToString();
            case < 96:
                var direction = (OperHistory.Types.OperType)random.Next(2);
                Send(Method.OperHistory, new OperHistory { OperType = direction });
                return direction.ToString();
            case < 98:
                // Mode 0 comes up three times in four: 2/3 directly, and 1/3 * 1/4 from the second
                // draw.
                var mode = (SetSelectionMode.Types.SelectionMode)(random.Next(3) == 0 ? random.Next(4) : 0);
                Send(Method.SetSelectionMode, new SetSelectionMode { Mode = mode });
                return mode.ToString();
            case < 99:
                // The product is 0 in 4 of 7 cases, and otherwise 1 to 6.
                var snap = random.Next(2) * random.Next(7);
                Send(Method.EditSublineInfo,
                    new EditSublineInfo { OperType = EditSublineInfo.Types.OperType.SetMagnetismType, OptValue = snap });
                return $"snap {snap}";
            default:
                var space = random.Next(2);
                var change = random.Next(3);
                Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace
                {
                    Space = (SetSublineTransformSpace.Types.TransformSpace)space,
                    Mode = (SublineOptMode)change,
                });
                return $"space {space} {change}";
        }
    }

    static void AssertValid(List<ArchiveActor> figures, List<string> log, ref int errors)
    {
        var failed = Log.Recent.Where(static l => l.Kind == LogKind.Error).ToArray();
        Assert.True(failed.Length <= errors, $"{RecentGestures(log)}\n{failed.LastOrDefault()}");
        // The baseline follows the count down as well as up, so a new error is still noticed if
        // Recent has become shorter.
        errors = failed.Length;
        // Hidden parts are included. The length of a rotation is not finite if any of its
        // components is not, and the limit of 1e5 catches positions that run away while still
        // finite.
        foreach (var node in All<ArchiveBase>())
            foreach (var part in node.Object.AllBelow<Component>(hidden: true).Select(static c => c.Transform).Distinct())
                Assert.True(Maths.IsFinite(part.Position) && part.Position.Length() < 1e5f && float.IsFinite(part.Rotation.Length()),
                    $"{RecentGestures(log)}\n{part.Object.Name} is at {part.Position}, {part.Rotation}");
    }

    static void AssertUnmoved((string Name, Vector3 Position)[] before, List<ArchiveActor> figures, List<string> log, string fault)
    {
        // Joints are paired by their order in the two lists, not by name. A distance that is not a
        // number fails too, because it is not less than the tolerance.
        foreach (var (was, now) in before.Zip(JointPositions(figures)))
            Assert.True(Vector3.Distance(was.Position, now.Position) < ToleranceMetres,
                $"{RecentGestures(log)}\n{was.Name} {fault}, {Vector3.Distance(was.Position, now.Position)} m");
    }

    static string RecentGestures(List<string> log) => $"{log.Count}: {string.Join(", ", log.TakeLast(6))}";

    // Positions are in the figure's local space, because the figure briefly scales up when it is selected.
    static (string Name, Vector3 Position)[] JointPositions(List<ArchiveActor> figures) =>
        [.. from figure in figures from joint in figure.rig.fkNodes.Values
            select (joint.Object.Name, figure.rig.Transform.ToLocal(joint.Position))];
}
