using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

/// <summary>Somebody plays: figures and props are tapped, dragged and pressed keys over, in no order that anybody planned.</summary>
public sealed class RandomUseTests : FigureTest
{
    const float StillMetres = 0.002f;

    static readonly Key[] keys = [Key.W, Key.E, Key.R, Key.W, Key.E, Key.R, Key.T, Key.N, Key.M, Key.F, Key.Escape];

    static Camera ViewCamera => LayerCom.Get.mainCamera;

    static void Do(InputKind kind, Vector2 at, int button = 0)
    {
        Input.Send(new() { Kind = kind, Position = at, Button = button });
        Frames();
    }

    [Theory]
    [InlineData(1, 250)]
    public void Whatever_one_presses_nothing_breaks_and_no_limb_springs_back(int seed, int gestures) => Run(() =>
    {
        List<ArchiveActor> figures = [AddActor("mira"), AddActor("tomo", new(0.8f, 0, 0.3f))];
        foreach (var id in (string[])["chair", "ball", "table"]) Send(Method.AddProp, new AddProp { Id = id, Path = "pro/" + id });
        Frames(60);
        ViewCamera.Transform.Position = new(0.4f, 1.3f, 4);
        ViewCamera.Transform.LookAt(new(0.4f, 0.9f, 0));
        InputCom.Get.UpdateCameraAngleData();
        var random = new Random(seed);
        var (log, errors) = (new List<string>(), Log.Recent.Count(static l => l.Kind == LogKind.Error));
        try
        {
            for (var i = 0; i < gestures; i++)
            {
                ViewCamera.Enabled = i % 10 == 0;   // what is drawn is nine tenths of the time
                var before = Places(figures);
                log.Add(Gesture(random, figures));
                log[^1] += $" -> {ModelSublineCom.Get.targetObj?.Object.Name} {ModelSublineCom.Get.transformType}";
                Frames(2);
                if (log[^1].StartsWith("tap")) Still(before, figures, log, "jumps at a tap");
                Check(figures, log, ref errors);
                before = Places(figures);
                Frames(3);
                Still(before, figures, log, "moves by itself");
            }
        }
        finally
        {
            Input.Send(new() { Kind = InputKind.Cancel });
            ViewCamera.Enabled = true;
            Send(Method.SetSelectionMode, new SetSelectionMode());
            Send(Method.EditSublineInfo, new EditSublineInfo { OperType = EditSublineInfo.Types.OperType.SetMagnetismType });
            Send(Method.EditSublineInfo, new EditSublineInfo { OperType = EditSublineInfo.Types.OperType.SetIsAdjAxis });
            ModelSublineCom.Get.SetOptType(SublineOptMode.Move, isNotice: false);
            Frames(5);
        }
    });

    static string Gesture(Random random, List<ArchiveActor> figures)
    {
        // Most presses go where something can be taken.
        Vector2 Place()
        {
            var size = ViewCamera.SizePx;
            var joints = figures[random.Next(figures.Count)].rig.fkNodes.Values.ToArray();
            var seen = ViewCamera.ToPixel(joints[random.Next(joints.Length)].Position);
            var place = random.Next(10) < 6 && seen.Z > 0 ? new Vector2(seen.X + random.Next(-4, 5), seen.Y + random.Next(-4, 5)) : new(random.Next((int)size.X), random.Next((int)size.Y));
            return Vector2.Clamp(place, Vector2.Zero, size - Vector2.One);
        }
        switch (random.Next(100))
        {
            case < 35:
                var tapped = Place();
                Do(InputKind.Down, tapped);
                Do(InputKind.Up, tapped);
                return $"tap {tapped}";
            case < 85:
                var (from, to, button) = (Place(), Place(), random.Next(15) == 0 ? random.Next(3) : 0);
                if (random.Next(3) > 0) to = Vector2.Lerp(from, to, 0.3f);
                Do(InputKind.Down, from, button);
                for (var i = 1; i <= 4; i++) Do(InputKind.Move, Vector2.Lerp(from, to, i / 4f));
                Do(InputKind.Up, to, button);
                return $"drag {from} {to} {button}";
            case < 87:
                Input.Send(new() { Kind = InputKind.Wheel, Position = Place(), Wheel = new(0, random.Next(-2, 3)) });
                return "wheel";
            case < 93:
                var key = keys[random.Next(keys.Length)];
                Input.Send(new() { Kind = InputKind.KeyDown, Key = key });
                Frames();
                Input.Send(new() { Kind = InputKind.KeyUp, Key = key });
                return key.ToString();
            case < 96:
                var way = (OperHistory.Types.OperType)random.Next(2);
                Send(Method.OperHistory, new OperHistory { OperType = way });
                return way.ToString();
            case < 98:
                var mode = (SetSelectionMode.Types.SelectionMode)(random.Next(3) == 0 ? random.Next(4) : 0);
                Send(Method.SetSelectionMode, new SetSelectionMode { Mode = mode });
                return mode.ToString();
            case < 99:
                var snap = random.Next(2) * random.Next(7);
                Send(Method.EditSublineInfo, new EditSublineInfo { OperType = EditSublineInfo.Types.OperType.SetMagnetismType, OptValue = snap });
                return $"snap {snap}";
            default:
                var (space, change) = (random.Next(2), random.Next(3));
                Send(Method.SetSublineTransformSpace, new SetSublineTransformSpace { Space = (SetSublineTransformSpace.Types.TransformSpace)space, Mode = (SublineOptMode)change });
                return $"space {space} {change}";
        }
    }

    static void Check(List<ArchiveActor> figures, List<string> log, ref int errors)
    {
        var failed = Log.Recent.Where(static l => l.Kind == LogKind.Error).ToArray();
        Assert.True(failed.Length <= errors, $"{Story(log)}\n{failed.LastOrDefault()}");
        errors = failed.Length;
        foreach (var node in All<ArchiveBase>())
            foreach (var part in node.Object.AllBelow<Component>(hidden: true).Select(static c => c.Transform).Distinct())
                Assert.True(Maths.IsFinite(part.Position) && part.Position.Length() < 1e5f && float.IsFinite(part.Rotation.Length()), $"{Story(log)}\n{part.Object.Name} is at {part.Position}, {part.Rotation}");
    }

    static void Still((string Name, Vector3 Place)[] before, List<ArchiveActor> figures, List<string> log, string fault)
    {
        foreach (var (was, now) in before.Zip(Places(figures)))
            Assert.True(Vector3.Distance(was.Place, now.Place) < StillMetres, $"{Story(log)}\n{was.Name} {fault}, {Vector3.Distance(was.Place, now.Place)} m");
    }

    static string Story(List<string> log) => $"{log.Count}: {string.Join(", ", log.TakeLast(6))}";

    // As the figure sees them: it swells for a moment when it is chosen.
    static (string Name, Vector3 Place)[] Places(List<ArchiveActor> figures) =>
        [.. from figure in figures from joint in figure.rig.fkNodes.Values select (joint.Object.Name, figure.rig.Transform.ToLocal(joint.Position))];
}
