namespace Zarn;

/// <summary>
/// A tripod that shows how a scene camera is turned against the world axes. Picking an axis turns the focus camera to look along it;
/// picking the centre or the label switches the projection.
/// </summary>
public class SceneGizmo : GizmoBehaviour, ISceneGizmo
{
    readonly Shareable<SceneGizmoLookAndFeel> lookAndFeel = new();
    readonly List<SceneGizmoCap> caps = [];
    SceneGizmoCamPrjSwitchLabel label = null!;

    public SceneGizmoLookAndFeel LookAndFeel => lookAndFeel.Value;
    public SceneGizmoLookAndFeel? SharedLookAndFeel { get => lookAndFeel.Shared; set => lookAndFeel.Shared = value; }
    public ZarnSceneGizmoCamera SceneGizmoCamera { get; private set; } = null!;
    public Gizmo OwnerGizmo => Gizmo;
    public Camera? SceneCamera => SceneGizmoCamera.SceneCamera;

    internal IReadOnlyList<SceneGizmoCap> Caps => caps;

    public override void OnAttached()
    {
        var sceneCamera = ZarnFocusCamera.Get!.TargetCamera;
        SceneGizmoCamera = ZarnGizmosEngine.Get!.CreateSceneGizmoCamera(sceneCamera, new SceneGizmoCamViewportUpdater());
        caps.Add(new SceneGizmoMidCap(this));
        for (var i = 0; i < 6; i++)
            caps.Add(new SceneGizmoAxisCap(this, GizmoHandleId.SceneGizmoPositiveXAxis + i, new(i % 3, isNegative: i >= 3)));
        label = new(this);
        Gizmo.Transform.Position3D = SceneGizmoCamera.LookAtPoint;
        Gizmo.Transform.Rotation3D = Quaternion.Identity;
        Gizmo.GenericHoverPriority.MakeHighest();
        Gizmo.HoverPriority3D.MakeHighest();
        Gizmo.HoverPriority2D.MakeHighest();
    }

    public override void OnGUI() => label.OnGUI();

    public override void OnGizmoRender(Camera camera)
    {
        if (camera != SceneGizmoCamera.Camera) return;
        caps.Sort(static (a, b) => b.SquaredCameraDistance.CompareTo(a.SquaredCameraDistance));
        foreach (var cap in caps) cap.Render(camera);
    }
}
