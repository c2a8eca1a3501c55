namespace Zarn;

/// <summary>Moves along an axis, in a plane, across the screen (the 2D mode), or from vertex to vertex.</summary>
public sealed class MoveGizmo : TransformGizmo<MoveGizmoLookAndFeel3D, MoveGizmoSettings3D, MoveGizmoHotkeys>
{
    readonly Shareable<MoveGizmoLookAndFeel2D> lookAndFeel2D;
    readonly Shareable<MoveGizmoSettings2D> settings2D;
    MoveHandles move = null!;
    GizmoCap3D midCap = null!;

    public MoveGizmo()
    {
        lookAndFeel2D = new(Reconnect);
        settings2D = new(Reconnect);
    }

    public MoveGizmoLookAndFeel2D LookAndFeel2D => lookAndFeel2D.Value;
    public MoveGizmoSettings2D Settings2D => settings2D.Value;
    public MoveGizmoLookAndFeel2D? SharedLookAndFeel2D { get => lookAndFeel2D.Shared; set => lookAndFeel2D.Shared = value; }
    public MoveGizmoSettings2D? SharedSettings2D { get => settings2D.Shared; set => settings2D.Shared = value; }
    public bool UseVertSnapEnableHotkey { get; set; } = true;
    public bool Use2DModeEnableHotkey { get; set; } = true;

    public VertexSnapState GetVertexSnapState() => move.VertexSnapState;
    public float GetZoomFactor(Vector3 position, Camera? camera = null) => ZoomFactor(LookAndFeel3D.UseZoomFactor, position, camera);
    public override bool OwnsHandle(int handleId) => move.Owns(handleId) || handleId == midCap.HandleId;
    public override void SetSnapEnabled(bool enabled) => move.SetSnapEnabled(enabled);
    public void SetAxesLinesHoverable(bool hoverable) => move.Sliders.Lines.SetHoverable(hoverable);
    public void SetVertexSnapTargetObjects(IEnumerable<SceneObject>? objects) => move.SetVertexSnapTargetObjects(objects);

    /// <summary>Ignored during a drag and in the 2D mode.</summary>
    public void SetVertexSnapEnabled(bool enabled)
    {
        move.SetVertexSnapEnabled(enabled);
        RefreshParts();
    }

    /// <summary>Ignored during a drag and while vertex snapping is on.</summary>
    public void Set2DModeEnabled(bool enabled)
    {
        move.Set2DModeEnabled(enabled);
        RefreshParts();
    }

    public override void OnGizmoDragUpdate(int handleId) => move.OnDragUpdate();

    private protected override void CreateParts()
    {
        midCap = new(Gizmo, GizmoHandleId.MidDisplayCap);
        midCap.SetHoverable(false);
        move = new(this);
    }

    private protected override void ConnectParts()
    {
        LookAndFeel3D.ConnectMidCapLookAndFeel(midCap);
        move.Connect(LookAndFeel3D, Settings3D);
        move.Connect(LookAndFeel2D, Settings2D);
    }

    private protected override void UpdateModes() =>
        move.UpdateModes(Use2DModeEnableHotkey ? Hotkeys.Enable2DMode : null, UseVertSnapEnableHotkey ? Hotkeys.EnableVertexSnapping : null);

    private protected override void RefreshParts()
    {
        midCap.SetVisible(LookAndFeel3D.IsMidCapVisible && move.IsInNormalMode);
        move.Refresh();
    }

    private protected override void FollowOnScreen(Camera camera) => move.FollowOnScreen(camera);

    private protected override void FitPartsTo(Camera camera)
    {
        midCap.ApplyZoomFactor(camera);
        move.FitTo(camera);
    }

    private protected override void RenderParts(Camera camera)
    {
        move.Sliders.Lines.RenderSorted(camera);
        midCap.Render(camera);
        move.Sliders.Planes.Render(camera);
        move.RenderScreenParts(camera);
    }
}
