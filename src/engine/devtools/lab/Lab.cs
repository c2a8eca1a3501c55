using Tovix.Platform;
using Zarn;

namespace Tovix3;

/// <summary>The scenes and views that no menu reaches. The command line opens them with <c>--lab NAME</c>.</summary>
public static class Lab
{
    public sealed record Entry(string Name, string Description, Action<LabScene> Build, bool NeedsEngine = true);

    public static IReadOnlyList<Entry> Entries { get; } =
    [
        new("gallery", "every control in every state", static lab => Gallery.Open().Transform.SetParent(lab.Transform)),
        new("safe-area", "a rectangle that fills the screen's safe area", AvatarLab.SafeArea),
        new("vrm", "loads a VRM avatar and shows its face presets", AvatarLab.Vrm),
        new("hand-rig", "hand landmarks close a fist through rig constraints", DriverLab.HandRig),
        new("body-rig", "body landmarks move arms and legs through rig constraints", DriverLab.BodyRig),
        new("eyes", "eye landmarks give a blink and a gaze", DriverLab.Eyes),
        new("pose-ik", "body landmarks pull a skeleton by full-body IK", DriverLab.PoseByIk),
        new("pose-direct", "body landmarks rotate the bones directly", DriverLab.PoseDirectly),
        OnWorkbench("camera", "the toolkit's camera, grid, background and scene gizmo; B focuses on the ring", CameraScene.Build),
    ];

    public static Entry? Find(string name) => Entries.FirstOrDefault(entry => entry.Name.Equals(name, StringComparison.OrdinalIgnoreCase));

    /// <summary>Opens an entry in the current scene, or the list of entries if there is none of that name.</summary>
    public static LabScene Open(string name)
    {
        var lab = new SceneObject("lab").Add<LabScene>();
        (Find(name)?.Build ?? BuildList)(lab);
        return lab;
    }

    /// <summary>A scene of the gizmo toolkit. It runs without the engine, and suspends an engine that is already running.</summary>
    static Entry OnWorkbench(string name, string description, Action<Workbench> build) => new(name, description, lab =>
    {
        var bench = Workbench.Open(lab.Object);
        bench.Furnish(description);
        build(bench);
    }, NeedsEngine: false);

    static void BuildList(LabScene lab)
    {
        foreach (var (name, description, _, _) in Entries)
        {
            var row = lab.Panel.Row();
            row.Button(name, cells: 3).Clicked += () =>
            {
                lab.Object.Destroy();
                Open(name);
            };
            row.Text(description, cells: 7, align: Align.Left);
        }
    }
}
