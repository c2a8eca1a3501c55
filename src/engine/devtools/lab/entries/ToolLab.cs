/*
 * Sets up small interactive scenes for tools that are not side panels, and reports what they do in
 * text lines or through the tools' own drawing. Widgets and FlatNodes connect controls to a
 * readout through event keys that the lab listens to. Vertices and Skeleton add display components
 * to a shape or a figure, and change them from the lab's panel.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;

namespace Tovix3;

/// <summary>The lab entries for the page panels, the debug displays and draggable 2D nodes.</summary>
static class ToolLab
{
    public static void PagePanels(LabScene lab)
    {
        lab.Show<PagePanel>();
        lab.Show<Layer2DPanel>();
    }

    public static void Widgets(LabScene lab)
    {
        string[] choices = ["one", "two", "three"];
        // The keys are made anew for each opening, so only the controls created below are given
        // them.
        var textKey = new EventKey<string, object>();
        var stepKey = new EventKey<int>();
        var readout = lab.Panel.Text("Nothing posted yet", cells: 4);
        lab.Listen(textKey, (text, _) => readout.Text = $"typed \"{text}\"");
        lab.Listen(stepKey, step => readout.Text = $"step {step}");

        var row = lab.Panel.Row();
        InputArea.Create("type here", textKey, "lab").Transform.SetParent(row, keepWorld: false);
        var stepper = CommonButton.Bare(row);
        stepper.view.SetName("step");
        new OverViewToggle(stepper.Object).AddEvent(stepKey);
        // The local function captures this variable, not its value, and the click handlers read it
        // again on each click. Pointing it at another row later would move the popups too.
        row = lab.Panel.Row();
        AddPopupButton<VerticalLayoutView>("column");
        AddPopupButton<HorizontalLayout>("row");
        // The popups are shown and hidden through static calls rather than through the lab, so
        // closing the entry has to hide them itself.
        lab.Closed += HidePopups;

        void AddPopupButton<T>(string caption) where T : PopupListView<T>
        {
            var button = row.Button(caption, cells: 2);
            button.Clicked += () =>
            {
                // Each popup type has its own hide call, and hiding both first keeps the column
                // and the row from being open together.
                HidePopups();
                // Below the row, because the lab's panel is drawn over the popups.
                var lowerEdge = row.Centre - Vector3.UnitY * row.Size.Y / 2 * row.WorldScale.Y;
                // The edge lies half the row's height below its centre, in world units: a height
                // of 40 at scale 0.5 gives 40 / 2 * 0.5 = 10.
                PopupListView<T>.SetShow(lowerEdge, isPivotUp: true).SetStrArr(choices)
                    .SetAction(index => readout.Text = $"chose \"{choices[index]}\"");
            };
        }

        static void HidePopups()
        {
            VerticalLayoutView.SetHide();
            HorizontalLayout.SetHide();
        }
    }

    public static void Vertices(LabScene lab)
    {
        const float MaxMetres = 20;
        var sheet = lab.AddShape(Shapes.Plane(size: 2.5f, cells: 5), new(0, 1.25f, 0), Look.White);
        sheet.LocalEuler = new(90, 0, 0);
        var display = sheet.Add<DisplayVertexIndices>(static added =>
        {
            // Matches the slider's starting value below, since 0.5 * 20 is also 10 metres. Change
            // both together.
            added.displayDistance = MaxMetres / 2;
            added.fontSize = 18;
        });
        lab.AddSlider("label distance", 0.5f).Changed += part => display.displayDistance = part * MaxMetres;
        lab.Panel.Text("Hold Space to log the vertices in view", cells: 5);
    }

    public static void Skeleton(LabScene lab) => lab.AddFigure(figure =>
    {
        var rig = figure.Get<IKComponent>()!;
        var joints = lab.Add<ViewSkeleton>(added => added.rootNode = rig.Hips);
        var spine = lab.Add<IKGizmo>(added => added.fik = rig.fik);
        lab.Panel.Button("Joints on/off", cells: 3).Clicked += () => joints.Enabled = !joints.Enabled;
        lab.Panel.Button("Spine on/off", cells: 3).Clicked += () => spine.Enabled = !spine.Enabled;
    });

    public static void FlatNodes(LabScene lab)
    {
        var status = lab.Panel.Text("Click or drag a square", cells: 4);
        AddSquare("violet", Look.Violet, 0.35f);
        AddSquare("white", Look.White, 0.55f);
        lab.Listen(MODEL_EVENT.SELECT_TYPE, type => status.Text = $"{type}: {ArchiveCom.SelectedNode?.Object.Name}");

        void AddSquare(string name, Vector4 color, float across)
        {
            // The side is a fifth of the screen's height. At 1920 by 1080 the squares are 216
            // pixels wide and placed at x = 672 and x = 1056, so they stay apart.
            var place = new Rect(Screen.Size * new Vector2(across, 0.4f), new(Screen.Size.Y / 5));
            var square = AssetsCom.Get.CreateQuad("", isTop: true, place)!;
            // The status line shows this name when the square is selected.
            square.Object.Name = name;
            square.Get<Image>()!.Color = color;
            square.Get<Image>()!.HitTarget = true;
            square.Add<ObjectSelectUI>();
        }
    }
}
