/*
 * Holds a table of named demonstrations and opens one of them, or a clickable list of them all, on
 * a new lab object. An entry is only a name, a description and a delegate; nothing is built until
 * Open passes that delegate a fresh LabScene. A click in the list destroys the list's lab, opens
 * the entry and adds a button that leads back. That button destroys the entry's lab, builds a new
 * list at the old scroll position and resets the scene a frame later. No current lab is stored
 * here: the click handlers capture the lab that they have to destroy.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Zarn;

namespace Tovix3;

/// <summary>The scenes and views that no menu reaches. The command line opens them with <c>--lab NAME</c>.</summary>
public static class Lab
{
    /// <summary>
    /// Build must hang what it creates on the LabScene it is given, because leaving an entry
    /// through the list's button destroys that lab's object. Open does not check NeedsEngine; it is
    /// true unless an entry says otherwise, as those made by OnWorkbench do.
    /// </summary>
    public sealed record Entry(string Name, string Description, Action<LabScene> Build, bool NeedsEngine = true);

    /// <summary>
    /// The order here is the order of the rows in the list, where the row index is used as the
    /// index into this table. Names must differ by more than case: a later "demo" could not be
    /// reached, because the search would stop at "Demo".
    /// </summary>
    public static IReadOnlyList<Entry> Entries { get; } =
    [
        new("gallery", "every control in every state", static lab => Gallery.Open().Transform.SetParent(lab.Transform)),
        new("widgets", "the popup lists, the text input cell and the stepping button", ToolLab.Widgets),
        new("safe-area", "a rectangle that fills the screen's safe area", AvatarLab.SafeArea),
        new("entities", "systems spin and flatten tagged entities", SampleLab.Entities),
        new("dictionary", "an inspectable dictionary is written by key and by position", SampleLab.Dictionary),
        new("vrm", "loads a VRM avatar and shows its face presets; its eyes follow the camera", AvatarLab.Vrm),
        new("hand-rig", "hand landmarks close a fist through rig constraints", DriverLab.HandRig),
        new("body-rig", "body landmarks move arms and legs through rig constraints", DriverLab.BodyRig),
        new("eyes", "eye landmarks give a blink and a gaze", DriverLab.Eyes),
        new("arm-twist", "the search for the twist that aligns an arm with its wrist", DriverLab.ArmTwist),
        new("pose-ik", "body landmarks pull a skeleton by full-body IK", DriverLab.PoseByIk),
        new("pose-direct", "body landmarks rotate the bones directly", DriverLab.PoseDirectly),
        new("keyframes", "the keyframe timeline with its channels and saved animations", AnimationLab.Keyframes),
        new("animation-panel", "the keyframe timeline inside its host panel", AnimationLab.HostPanel),
        new("page-animation", "an animated page layer, started and paused by command", AnimationLab.PageLayer),
        new("joint-limits", "the joint limit editor; the chosen bone circles at its limits", FigureViewLab.JointLimits),
        new("blend-shapes", "sliders for the blend shapes of a figure", FigureViewLab.BlendShapes),
        new("ik-toolbar", "the toolbar that resets a figure's pose and bones", FigureViewLab.IkToolbar),
        new("face-mix", "the control panel's expression mixer", FigureViewLab.FaceMix),
        new("layers", "the layer menus and the archive buttons of a page", ToolLab.PagePanels),
        new("model-view", "the materials, animations, background and effects of a model", ModelLab.Open),
        new("main-window", "the older main window with its tabs", ShellLab.MainView),
        new("small-views", "the start view, the quick panel, the bottom bar and the modal wait", ShellLab.SmallViews),
        new("scene-cycle", "the built-in scenes replace each other every ten seconds", ShellLab.SceneCycle),
        new("captures", "the older camera captures and moves", ShellLab.Captures),
        new("test-widgets", "sample menu rows, and a colour board that tints an image", ShellLab.Widgets),
        new("menus", "shows the menus of any object type",
            static lab => lab.ShowByEvent<DebugView>(UIEvent.SHOW_DEBUG_VIEW, "Menus", isInPanel: true)),
        new("downloads", "the download window and the cached figures, with a local resource server", ResourceLab.Downloads),
        new("light-panel", "lists, creates and edits lights; sliders for the bloom", SidePanelLab.Lights),
        new("light-view", "the older light panel, on a selected spot light", SidePanelLab.OlderLights),
        new("preferences", "bone limits, snapping and the screen's orientation", SidePanelLab.Preferences),
        new("outline", "lists of the scene's objects that select, create and delete", SidePanelLab.Outline),
        new("assist", "the background's fill or gradient colours", SidePanelLab.Assist),
        new("volume", "the sky's exposure and rotation, and the scene-wide effects", SidePanelLab.Volume),
        new("test-panel", "opens the sample pages and switches the focus mode", SidePanelLab.TestPages),
        new("libraries", "the eight library panels; the animation library saves and reads", AnimationLab.Libraries),
        new("object-views", "the toolbar of each kind of object, on such an object", ObjectLab.Toolbars),
        new("adsorb", "attaches a prop to bones that are picked from a list", ObjectLab.Adsorb),
        new("constraints", "composes a prop's constraints and shows the command that is sent", ObjectLab.Constraints),
        new("vertices", "the vertex indices of a mesh", ToolLab.Vertices),
        new("skeleton", "the joints of a figure, and those of its solver's spine", ToolLab.Skeleton),
        new("flat-nodes", "2D nodes over the view; click one to select it, or drag it", ToolLab.FlatNodes),
        new("panorama", "fisheye and map projections of the view", PanoramaLab.Open),
        new("test-strip", "the harness's test commands: scenes, pages, poses, captures and lenses", HarnessLab.Strip),
        new("manga-pages", "numbered pages in the temporary folder; A and C turn them", HarnessLab.MangaPages),
        new("dolls", "a board that places test dolls, and handles that pose them with the toolkit's gizmos", DollLab.Open),
        new("touch", "the older touch manager: a long press, tap selection and gizmo events", TouchLab.Open),
        new("kernels", "the blend and mask kernels of the painting pages", ProbeLab.Kernels),
        new("test-lights", "a panel that turns and dims lights directly", ProbeLab.Lights),
        new("probes", "small test components: a line of sight, a pose library, a restart", ProbeLab.Components),
        new("scene-axes", "the toolkit's scene gizmo as a picture in the editor", ToolkitLab.SceneAxes),
        new("main-view", "developer switches for the orbit mode and the render pipeline", ToolkitLab.Switches),
        OnWorkbench("shapes", "every shape and gizmo part, lit under the pointer; parts can be dragged", ShapeGallery.Build),
        OnWorkbench("camera", "the toolkit's camera, grid, background and scene gizmo; B focuses on the ring", CameraScene.Build),
        OnWorkbench("placing", "drag props onto any surface (Shift: upright, Ctrl: snap); N spawns, L lines up, T shows the sphere tree",
            PlacingScene.Build),
        OnWorkbench("Demo", "hold Ctrl to snap, Shift for other handles, V for vertices; Space removes the move gizmos, A restores them",
            SampleScenes.BuildDemo),
        Tutorial<Tut_0_CreatingGizmos_and_AssigningObjects>("Tut_0", "a gizmo of each kind; hold Ctrl, Shift or V; Ctrl+Z undoes"),
        Tutorial<Tut_1_Enabling_and_Disabling_Gizmos>("Tut_1", "click an object; W, E, R and T choose the gizmo; Ctrl snaps"),
        Tutorial<Tut_2_MultipleTargetObjects>("Tut_2", "Ctrl+click selects several objects for the gizmos W, E, R and T"),
        Tutorial<Tut_3_TransformSpaces>("Tut_3", "click an object; G and L choose the gizmo's global or local space"),
        Tutorial<Tut_4_Mesh_and_Center_Pivots>("Tut_4", "Ctrl+click several objects; P switches the gizmo's pivot"),
        Tutorial<Tut_5_CustomObjectLocalPivot>("Tut_5", "click the green cube and press E: it turns about its left face"),
        Tutorial<Tut_6_CustomWorldPivot>("Tut_6", "click a cube and press E: it turns about the sphere"),
    ];

    /// <summary>
    /// Compares whole names without regard to case and returns the first match, or null: "tut_0"
    /// finds "Tut_0", but "tut" finds nothing.
    /// </summary>
    public static Entry? Find(string name) => Entries.FirstOrDefault(entry => entry.Name.Equals(name, StringComparison.OrdinalIgnoreCase));

    /// <summary>Opens an entry in the current scene, or the list of entries if there is none of that name.</summary>
    public static LabScene Open(string name)
    {
        // This adds a lab and removes none, so a caller that replaces one has to destroy the old
        // object first, as the list does.
        var lab = new SceneObject("lab").Add<LabScene>();
        if (Find(name) is { } entry) entry.Build(lab);
        else BuildList(lab);
        return lab;
    }

    /// <summary>A scene of the gizmo toolkit. It runs without the engine, and suspends an engine that is already running.</summary>
    static Entry OnWorkbench(string name, string description, Action<Workbench> build) => new(name, description, lab =>
    {
        // Runs when the entry is opened, not when the table is created, so merely listing the
        // toolkit scenes suspends no engine.
        var bench = Workbench.Open(lab.Object);
        bench.Furnish(description);
        build(bench);
    }, NeedsEngine: false);

    /// <summary>
    /// The type argument selects the sample. Only the delegate is made here; the sample itself has
    /// to wait until the entry is opened.
    /// </summary>
    static Entry Tutorial<T>(string name, string description) where T : GizmoSample, new() =>
        OnWorkbench(name, description, SampleScenes.BuildTutorial<T>);

    /// <summary>
    /// Returns the list so that the way back can restore its scroll position; Open ignores the
    /// result and starts at the top.
    /// </summary>
    static RecyclingList BuildList(LabScene lab)
    {
        // Creates blank rows only; the texts and the click handler come from Fill. The button's 3
        // cells and the line's 9 add up to the list's 12.
        var list = lab.Panel.List(cells: 12, lines: 18, static content =>
        {
            var row = content.Row();
            row.Button("", cells: 3).Slim();
            row.Line("", cells: 9);
            return row;
        });
        // Can be called again for a row that showed another entry before, so it must overwrite
        // everything that depends on the index.
        list.Fill = (row, index) =>
        {
            var entry = Entries[index];
            // Relies on the order in which the row was built: label 0 is the button's caption,
            // label 1 the line beside it. Changing the row's layout means changing these indices
            // too.
            var labels = row.Object.AllBelow<Label>();
            labels[0].Text = entry.Name;
            labels[1].Text = entry.Description;
            var button = row.Object.Below<PushButton>()!;
            // Without this, a row that showed entry 0 and now shows entry 18 would open both on
            // one click.
            button.DropListeners();
            button.Clicked += () =>
            {
                // Read before the lab is destroyed, because the list belongs to it.
                var scrollOffset = list.View!.Offset;
                lab.Object.Destroy();
                // The button is added only on this path, so an entry that is opened directly by
                // name has no way back to the list.
                AddWayBack(Open(entry.Name), scrollOffset);
            };
        };
        // Set after Fill, so that the list has no rows to show before there is something to fill
        // them.
        list.Count = Entries.Count;
        return list;
    }

    /// <summary>
    /// The offset passes from the old list to the new one through this method's click handler,
    /// since the list itself does not outlive the visit to an entry.
    /// </summary>
    static void AddWayBack(LabScene lab, float scrollOffset)
    {
        var button = lab.CreateCanvas(order: short.MaxValue).Button("Lab list");
        // UnitY is (0, 1), the upper left corner. With anchors and pivot all there, the offset
        // below moves the button right and down by one gap.
        button.Node.AnchorMin = button.Node.AnchorMax = button.Node.Pivot = Vector2.UnitY;
        button.Node.Anchored = new(Grid.Gap, -Grid.Gap);   // The corner that the editor's bars leave free.
        button.Clicked += () =>
        {
            lab.Object.Destroy();
            // Built here and not through Open, because this object is marked persistent and the
            // list itself is needed to set its offset. It is already up when the scene is reset.
            var listScene = new SceneObject("lab") { Persistent = true }.Add<LabScene>();
            // BuildList has set the row count by now, so the offset is applied to a list of full
            // length.
            BuildList(listScene).View!.Offset = scrollOffset;
            // The routine has to run on the new lab, because the old one has just been destroyed.
            listScene.Start(ClearScene());
        };
    }

    /// <summary>
    /// Resets the scene after a visit, so that what an entry put into it is not carried into the
    /// next one. The reset must not be posted in the click itself, where the old lab has only just
    /// been told to go.
    /// </summary>
    static IEnumerator<Wait> ClearScene()
    {
        yield return Wait.Frame;   // A workbench has resumed the engine by then.
        EventManager.Post(MainEvent.SCENE_RESET);
    }
}
