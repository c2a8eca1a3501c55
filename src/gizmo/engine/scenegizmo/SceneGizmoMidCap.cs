/*
 * Connects the centre cap to its look at each update and switches the projection when picked.
 */
namespace Zarn;

public sealed class SceneGizmoMidCap : SceneGizmoCap
{
    /// <summary>
    /// Gives the cap its look before the first PreUpdateBegin.
    /// </summary>
    public SceneGizmoMidCap(SceneGizmo sceneGizmo) : base(sceneGizmo, GizmoHandleId.SceneGizmoMidCap) => Update();

    private protected override void Update() => SceneGizmo.LookAndFeel.ConnectMidCapLookAndFeel(Cap);
    private protected override void OnPicked() => ZarnFocusCamera.Get!.PerformProjectionSwitch();
}
