namespace Zarn;

/// <summary>
/// A scene in which the toolkit runs by itself, with a camera, a light and the mouse as its device. It takes the steps that the editor
/// never calls. Whatever was in the scene before is inactive for as long as the workbench exists.
/// </summary>
public sealed class Workbench : Component, IUpdate
{
    const string NavigationHelp =
        "right drag: look (with Alt: orbit; with W A S D Q E: fly)     middle drag: pan     wheel: zoom     [ ]: move the grid";

    readonly RenderPipeline? previousPipeline = Drawing.Pipeline;
    readonly Func<Camera>? previousWorkingCamera = Toolkit.GetWorkingCamera;
    SceneObject[] suspended = [];

    /// <summary>Looks at the origin. Use its <see cref="Camera.Guides"/> event to draw overlays.</summary>
    public Camera Camera { get; private set; } = null!;

    /// <summary>Whether the scene gizmo is shown in a corner. It is read when the toolkit starts.</summary>
    public bool HasSceneGizmo { get; set; }

    /// <summary>
    /// Opens a bare workbench on a root object: a black picture without the grid and the scene gizmo, as tests want it. The toolkit's
    /// singletons exist at once, and start in the next frame.
    /// </summary>
    public static Workbench Open(SceneObject? root = null) => (root ?? new("workbench")).Add<Workbench>();

    /// <summary>Adds a lit mesh with a collider to the scene.</summary>
    public static SceneObject AddProp(string name, Mesh mesh, Vector3 position, Vector4 color)
    {
        var prop = new SceneObject(name);
        prop.Transform.Position = position;
        var material = new Material("Lit", name);
        material.Set("_BaseColor", color);
        var renderer = prop.Add<MeshRenderer>();
        renderer.Mesh = mesh;
        renderer.Materials = [material];
        prop.Add<MeshCollider>().Mesh = mesh;
        return prop;
    }

    /// <summary>Shows the background, the grid and the scene gizmo, and a caption with the navigation keys.</summary>
    public void Furnish(string caption)
    {
        HasSceneGizmo = true;
        var background = ZarnCameraBackground.Get!.Settings;
        background.IsVisible = true;
        background.SecondColor = new(0.1f, 0.1f, 0.11f, 1);
        ZarnSceneGrid.Get!.Settings.IsVisible = true;
        ZarnSceneGrid.Get.LookAndFeel.LineColor = Vector4.One;
        // Turning in place would lose sight of the scene whenever an axis is picked.
        ZarnFocusCamera.Get!.RotationSwitchSettings.SwitchType = CameraRotationSwitchType.AroundFocusPoint;

        var canvas = (RectNode)RectNode.Make("caption", Transform).Add<Canvas>().Transform;
        canvas.New("text").Fill(inset: 10).Add<Label>(label =>
        {
            label.Text = $"{caption}\n{NavigationHelp}";
            label.Size = 14;
            label.Align = Align.LowerLeft;
            label.Color = new(1, 1, 1, 0.7f);
        });
    }

    /// <summary>Moves the camera and makes it look at the point, which also becomes the centre of orbits.</summary>
    public void LookFrom(Vector3 position, Vector3 target = default)
    {
        Camera.Transform.Position = position;
        Camera.Transform.LookAt(target);
        ZarnFocusCamera.Get?.SetFocusPoint(target);
    }

    protected override void Created()
    {
        suspended = [.. Scenes.Roots.Where(root => root.Active && root != Object)];
        foreach (var root in suspended) root.Active = false;
        Drawing.Pipeline = null;
        Drawing.SceneDrawn += DrawBackdrops;   // before the toolkit subscribes, so that gizmos are drawn on top

        Camera = new SceneObject("Main Camera", Transform).Add<Camera>();
        LookFrom(new(4, 4, -7));
        var light = new SceneObject("Light", Transform).Add<Light>();
        light.Transform.Euler = new(50, -50, 0);
        light.Intensity = 0.8f;

        Toolkit.Register(() => Camera);
        var app = Toolkit.FindOrCreateApp();
        app.Transform.SetParent(Transform);
        app.Initialized += PlaceSceneGizmo;
        ZarnInputDevice.Get!.Device = new MouseInputDevice();
        ZarnSceneGrid.Get!.Settings.IsVisible = false;
        ZarnSceneGrid.Get.Initialize_SystemCall();
    }

    protected override void Destroyed()
    {
        Drawing.SceneDrawn -= DrawBackdrops;
        Drawing.Pipeline = previousPipeline;
        Toolkit.GetWorkingCamera = previousWorkingCamera;
        foreach (var root in suspended) root.Active = true;
    }

    // Runs before the toolkit's own update, because this component is older.
    void IUpdate.Update(in Frame frame)
    {
        ZarnInputDevice.Get!.Update_SystemCall();
        ZarnUndoRedo.Get!.Update_SystemCall();
        ZarnSceneGrid.Get!.Update_SystemCall();
    }

    void PlaceSceneGizmo()
    {
        var engine = ZarnGizmosEngine.Get!;
        var sceneGizmo = (SceneGizmo)engine.GetSceneGizmoByCamera(Camera)!;
        sceneGizmo.LookAndFeel.ScreenSize = 150;
        sceneGizmo.LookAndFeel.ScreenOffset = new(-10);
        sceneGizmo.SceneGizmoCamera.ViewportUpdater = new CornerViewport(sceneGizmo);
        sceneGizmo.SceneGizmoCamera.Camera.Enabled = HasSceneGizmo;
        if (!HasSceneGizmo) engine.RemoveGizmo(sceneGizmo.Gizmo);
        else if (Get<Hand>() == null) Add<Hand>();
    }

    /// <summary>Draws the toolkit's background and grid. Subscribe it to <see cref="Drawing.SceneDrawn"/>.</summary>
    public static void DrawBackdrops(Camera camera)
    {
        ZarnCameraBackground.Get?.Render_SystemCall(camera);
        ZarnSceneGrid.Get?.Render_SystemCall(camera);
    }
}
