/*
 * Gives small test components the inputs they need and puts their actions on buttons. Kernels
 * paints two textures and writes a profile package for an image test, Lights places three colored
 * lights, and Components wires up a line of sight, a pose library and a restart. The inputs are
 * made in code or written to the harness's temporary folder, and the components receive them
 * through public fields. Those fields have to be filled before the first action runs.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Probes;
using Tovix3.Tools;
using static Tovix3.Native.NativeBridge;

namespace Tovix3;

/// <summary>The lab entries for the small test components.</summary>
static class ProbeLab
{
    static readonly Vector4 Blue = new(0.33f, 0.72f, 1, 1);
    static readonly Vector4 Orange = new(1, 0.62f, 0.24f, 1);

    public static void Kernels(LabScene lab)
    {
        lab.Add<Volume>();
        var test = lab.Add<Test>();
        test.bundlePath = WriteProfilePackage();
        // The alpha channel is a disc with a soft edge. At a distance of 0.375 from the centre it
        // is 40 * 0.025 = 1, and at 0.4 it is 0, so the edge is about 6 of the 256 pixels wide.
        test.a = Paint(static (u, v) => new(1 - v, 0.3f, v, Math.Clamp(40 * (0.4f - Vector2.Distance(new(u, v), new(0.5f))), 0, 1)));
        test.b = Paint(static (u, _) => Vector4.Lerp(Blue, Orange, u));
        test.img = lab.Panel.New("result").Fix(Grid.Wide(5), Grid.Wide(5)).AddImage(Look.White);

        var kernels = lab.Panel.Row();
        // Drops the first character of the enum names for display. The dropdown's index is cast
        // straight back to Mode, which only works while the values run from 0 without gaps.
        string[] modes = [.. Enum.GetNames<Test.Mode>().Select(static name => name[1..])];
        kernels.Dropdown(cells: 2, 0, modes).Changed += mode =>
        {
            test.blendMode = (Test.Mode)mode;
            test.BlendMode();
        };
        kernels.Button("Blend").Clicked += test.BlendMode;
        kernels.Button("Mask").Clicked += test.CreateMask;
        kernels.Button("More").Clicked += test.BtnRedPoint;

        var save = lab.Panel.Button("Save to the pictures folder", cells: 5);
        // The texture is read at the click, so the latest result is saved and not the one from the
        // time the button was made.
        save.Clicked += () => PlatformManager.ShowToast("Pictures",
            (PlatformTools.SavePicToMedia(test.img.Texture!) ? "Saved in " : "Cannot write to ") + Paths.Pictures);
        test.rightBar = save.Object;
        test.rightBar.Active = false;
        // Runs last, since it works on the fields set above, and gives the first picture without a
        // click.
        test.BlendMode();
    }

    public static void Lights(LabScene lab)
    {
        Vector4[] colors = [Orange, Blue, Look.Violet];
        foreach (var (index, color) in colors.Index())
        {
            var light = new SceneObject("light" + index, lab.Transform).Add<Light>();
            light.Color = color;
            light.Intensity = 0.6f;
            // The lights share a pitch of 20 degrees and stand a third of a turn apart, at 110,
            // 230 and 350 degrees.
            light.Transform.LocalEuler = new(20, 110 + 120 * index, 0);
        }
        // Taken from the same array as the lights, so the panel's count follows when a color is
        // added.
        lab.Panel.Add<Probes.LightPanel>(panel => panel.LightCount = colors.Length);
        lab.AddFigure(static _ => { });
    }

    public static void Components(LabScene lab)
    {
        var eye = lab.AddShape(Shapes.Cube(), new(1.2f, 1.5f, 0), Blue);
        eye.LocalScale = new(0.2f, 0.2f, 0.5f);
        var target = lab.AddShape(Shapes.Sphere(), new(-0.5f, 0.5f, 0), Orange);
        target.LocalScale = new(0.4f);
        var sight = lab.Add<LineOfSightTest>();
        sight.cameraTran = eye;
        sight.tarTran = target;
        sight.lineRenderer = new SceneObject("line", lab.Transform).Add<LineRenderer>(static line =>
        {
            line.Materials = [new("Custom/Lines", "sight")];
            line.Width = 0.015f;
            line.Color = Look.Violet;
        });
        // The start value matches the ball: 2 * 0.25 is the height of 0.5 at which it was placed.
        lab.AddSlider("target height", 0.25f).Changed += part => target.Position = target.Position with { Y = 2 * part };

        // A click adds another component and another white sphere. The library is written at that
        // moment, so it holds the ball's position as the slider has left it. The name "copy" is
        // what the next two buttons search for.
        lab.Panel.Button("Copy the ball through a pose library", cells: 5).Clicked += () => lab.Add<TestProtocal>(test =>
        {
            test.target = target;
            test.target1 = lab.AddShape(Shapes.Sphere(), default, Look.White);
            test.target1.Object.Name = "copy";
            test.libraryPath = WritePoseLibrary(target);
        });
        // Child finds a single copy, and without one the click does nothing.
        lab.Panel.Button("Let one copy remove itself", cells: 5).Clicked += () => lab.Transform.Child("copy")?.Add<TestDelCompnent>();
        lab.Panel.Button("Delete all copies", cells: 5).Clicked += () => Probes.Utils.DelNodes(lab.Transform, "copy");
        lab.Panel.Button("Restart", cells: 5).Clicked += () =>
        {
            lab.Add<UITestRun>();
            // The start scene is empty, and the host asks for a scene only after the first start.
            InputCom.Get.Start(LoadSceneAfterRestart());
        };
    }

    /// <summary>
    /// Started on InputCom and not on the lab, so that it does not depend on this entry while the
    /// restart goes on. It waits for the start scene, because a load request sent earlier could be
    /// lost to the restart.
    /// </summary>
    static IEnumerator<Wait> LoadSceneAfterRestart()
    {
        yield return Wait.Until(static () => Scenes.Current == "Start");
        Send(Method.LoadTovixScene, new LoadTovixScene());
    }

    /// <summary>
    /// Wraps the transform in layers: a frame holds it, the item "p_1" holds the frame, and the
    /// library "lab" holds the item. Returns the path, which the test reads from.
    /// </summary>
    static string WritePoseLibrary(Transform source)
    {
        var path = Tovix3TestCom.TmpFolder + "/1.poseLib";
        var pose = ProtocalTools.ArchiveFrame([ProtocalTools.ArchiveLocalTransform(source)]);
        PathTools.CheckDirectory(path);
        ProtocalTools.WriteMsgToFile(path, ProtocalTools.ArchivePoseLib("lab", [ProtocalTools.ArchivePoseLibItem("p_1", pose)]));
        return path;
    }

    static string WriteProfilePackage()
    {
        var path = Tovix3TestCom.TmpFolder + "/background.txb";
        // Maps an effect's name to its property values. The keys are plain strings, so a misspelt
        // property is not caught when this is compiled.
        Dictionary<string, Dictionary<string, object>> effects = new() { [nameof(Vignette)] = new() { ["Intensity"] = 0.4f } };
        Files.Write(path, new PackageWriter("background").AddProfile("global volume profile.asset", effects).ToBytes());
        return path;
    }

    /// <summary>
    /// Calls colorAt with coordinates that start at 0 and end at 255/256, never at 1; pixel 128
    /// gets 0.5. Clamping keeps the opposite edge from bleeding in at the borders.
    /// </summary>
    static Texture Paint(Func<float, float, Vector4> colorAt)
    {
        const int SizePx = 256;
        var pixels = new Pixels(SizePx, SizePx);
        for (var y = 0; y < SizePx; y++)
            for (var x = 0; x < SizePx; x++) pixels[x, y] = colorAt((float)x / SizePx, (float)y / SizePx);
        return new(pixels) { Wrap = Wrap.Clamp };
    }
}
