/*
 * Surrounds the working camera with colored pillars and lets the user switch how the scene is
 * projected. Open builds the ring, puts a PanoramaProjecter and then its driver on the camera, and
 * hands the driver to AddControls. Most controls call the driver, whose Changed event leads back
 * to ShowState; that method reads texts, slider and button colors from the driver and projecter,
 * so the panel holds no state of its own. The two shape toggles call the projecter directly.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The lab entry for panoramic projection: the working camera inside a ring of pillars.</summary>
static class PanoramaLab
{
    const int Cells = 4;
    const float FullTurn = 360;

    public static void Open(LabScene lab) => lab.AddFigure(_ =>
    {
        AddPillars(lab);
        var camera = LayerCom.Get.cameraDeputy;
        // The resolution is set while the component is added, before SetupCubic runs. The driver
        // comes after the projecter, because AddControls reads the projecter through it.
        camera.Add<PanoramaProjecter>(static projecter => projecter.resolution = 768).SetupCubic();
        AddControls(lab, camera.Add<SampleProjecterDriver>());
    });

    static void AddPillars(LabScene lab)
    {
        const int Count = 16;
        const float Radius = 7;
        const float Height = 5;
        var pillar = Shapes.Cylinder(radius: 0.25f, Height);
        var centre = new Vector3(0, Height / 2, 0);
        for (var i = 0; i < Count; i++)
        {
            // The half step keeps pillars off the main axes. With 16 of them they stand 22.5
            // degrees apart, the first at 11.25.
            var (sin, cos) = MathF.SinCos((i + 0.5f) * MathF.Tau / Count);
            // The channels stay between 0.25 and 0.95, and the color changes with the direction,
            // so a pillar can be recognized in a distorted picture.
            var color = new Vector3(0.6f) + 0.35f * new Vector3(sin, cos, -sin);
            lab.AddShape(pillar, centre + new Vector3(sin, 0, cos) * Radius, new(color, 1));
        }
        lab.AddShape(Shapes.Torus(Radius, tube: 0.25f), centre with { Y = Height }, Look.White);
    }

    static void AddControls(LabScene lab, SampleProjecterDriver driver)
    {
        var panel = lab.Panel;
        var status = panel.Text("", Cells, Look.SmallestSize);
        // Null stands for the ordinary perspective, which is no ProjecterMode. The lit test below
        // yields null too while the projecter is disabled, so that button lights up.
        ProjecterMode?[] modes = [null, .. Enum.GetValues<ProjecterMode>()];
        var projecter = driver.Projecter;
        List<(Image Face, Func<bool> IsOn)> buttons = [];
        foreach (var pair in modes.Index().Chunk(2))
        {
            var row = panel.Row();
            foreach (var (index, mode) in pair)
                Button(row, $"{index + 1} {mode?.ToString() ?? "Perspective"}", () => driver.SetProjection(mode),
                    () => mode == (projecter.Enabled ? projecter.projection : null));
        }
        var options = panel.Row();
        Button(options, "F1 Fast", driver.ToggleFast, () => driver.IsFast);
        Button(options, "F2 Cube map", driver.ToggleCubemap, () => projecter.options.cubemapRendering);
        Button(panel.Row(), "F3 Half", driver.ToggleHalf, () => projecter.options.halfRendering);
        var shapes = panel.Row();
        var group = shapes.Add<ToggleGroup>();
        var cube = shapes.Toggle("Cube", group, Cells / 2).Slim();
        // Set before the handler is attached, so that it does not run SetupCubic again.
        cube.IsOn = true;
        // One handler serves both shapes: choosing the tetrahedron makes the group switch this
        // toggle off, and isOn is then false.
        cube.Changed += isOn => (isOn ? (Action)projecter.SetupCubic : projecter.SetupTetrahedric)();
        shapes.Toggle("Tetrahedron", group, Cells / 2).Slim();

        var angleRow = panel.Row();
        var angle = angleRow.Line("", cells: 1, Align.Middle);
        var slider = angleRow.Slider(Cells - 1).Slim();
        slider.Changed += part => driver.SetFieldOfView(part * FullTurn);
        driver.Changed += ShowState;
        ShowState();

        void ShowState()
        {
            status.Text = driver.ProjectionText;
            angle.Text = driver.FieldOfViewText;
            // An ordinary assignment would raise Changed, which sets the field of view and would
            // lead back here. 90 degrees puts the slider at 0.25.
            slider.SetSilently(projecter.fieldOfView / FullTurn);
            foreach (var (face, isOn) in buttons) face.Color = isOn() ? Look.Lit : Look.Dark;
        }

        // Stores the button's face with its test, so ShowState can color it. A click does not
        // color anything itself; it counts on the driver to raise Changed.
        void Button(RectNode row, string caption, Action click, Func<bool> isOn)
        {
            var button = row.Button(caption, Cells / 2).Slim();
            button.Object.Below<Label>()!.Size = Look.SmallestSize;
            button.Clicked += click;
            buttons.Add((button.Face!, isOn));
        }
    }
}
