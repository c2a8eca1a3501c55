/*
 * Creates the rotation handles of one gizmo and keeps their visibility, size and drag data up to
 * date. Connect must run before Refresh or a drag of the ball, since the look and settings are
 * unset until then. Refresh applies visibility and sensitivity, FitTo adapts the handles to a
 * camera, and PrepareDrag loads the ball's drag with the current view. The axis rings and the view
 * ring rotate through the Rotation drag channel, whereas the ball uses ballDrag as its drag
 * session.
 */
namespace Zarn;

/// <summary>A ring for each axis, a ball for free rotation, and a ring on the screen that turns about the view axis.</summary>
sealed class RotationHandles
{
    const int ViewRingPoints = 100;

    // A plane slider lies in its own XY plane. These turn it to be perpendicular to X, Y and Z.
    static readonly Vector3[] ringEulerAngles = [new(0, 90, 0), new(90, 0, 0), Vector3.Zero];

    readonly Gizmo gizmo;
    readonly GizmoDblAxisRotationDrag3D ballDrag = new();
    readonly GizmoPlaneSlider3D[] rings = new GizmoPlaneSlider3D[3];
    readonly GizmoPlaneSlider3DCollection allRings = new();
    RotationGizmoLookAndFeel3D look = null!;
    RotationGizmoSettings3D settings = null!;

    public RotationHandles(Gizmo gizmo)
    {
        this.gizmo = gizmo;
        Ball = new(gizmo, GizmoHandleId.CamXYRotation) { DragSession = ballDrag };
        ballDrag.AddTargetTransform(gizmo.Transform);
        for (var axis = 0; axis < rings.Length; axis++)
        {
            rings[axis] = new(gizmo, GizmoHandleId.XRotationSlider + axis) { LocalRotation = Maths.FromEuler(ringEulerAngles[axis]) };
            rings[axis].SetDragChannel(GizmoDragChannel.Rotation);
            // The slider stays invisible, and Refresh switches just its border, which leaves an
            // outline to grab without a filled plane.
            rings[axis].SetVisible(false);
            allRings.Add(rings[axis]);
        }
        // The rings share their space with the ball, so they need the higher priority to be picked
        // where both are under the pointer.
        allRings.Make3DHoverPriorityHigherThan(Ball.HoverPriority3D);
        ViewRing = new(gizmo, GizmoHandleId.CamZRotation);
        ViewRing.SetDragChannel(GizmoDragChannel.Rotation);
        ViewRing.SetVisible(false);
    }

    public GizmoCap3D Ball { get; }
    public GizmoPlaneSlider2D ViewRing { get; }
    public Priority RingPriority => rings[0].HoverPriority3D;

    /// <summary>Takes effect at the next <see cref="Refresh"/>.</summary>
    public bool Hidden { get; set; }

    public bool Owns(int handleId) => handleId == Ball.HandleId || handleId == ViewRing.HandleId || allRings.Contains(handleId);

    public void Connect(RotationGizmoLookAndFeel3D look, RotationGizmoSettings3D settings)
    {
        this.look = look;
        this.settings = settings;
        for (var axis = 0; axis < rings.Length; axis++)
        {
            look.ConnectSliderLookAndFeel(rings[axis], axis);
            settings.ConnectSliderSettings(rings[axis], axis);
        }
        look.ConnectMidCapLookAndFeel(Ball);
        look.ConnectCamLookSliderLookAndFeel(ViewRing);
        settings.ConnectCamLookSliderSettings(ViewRing);
    }

    public void SetSnapEnabled(bool enabled)
    {
        allRings.SetSnapEnabled(enabled);
        ViewRing.SetSnapEnabled(enabled);
        ballDrag.IsSnapEnabled = enabled;
    }

    public void Refresh()
    {
        Ball.SetVisible(!Hidden && look.IsMidCapVisible);
        ballDrag.Sensitivity = settings.DragSensitivity;
        for (var axis = 0; axis < rings.Length; axis++) rings[axis].SetBorderVisible(!Hidden && look.IsAxisVisible(axis));
        ViewRing.SetBorderVisible(!Hidden && look.IsCamLookSliderVisible && gizmo.IsInFrontOf(gizmo.FocusCamera));
        // Has to follow the border switch above, because the method returns early while the border
        // is hidden.
        UpdateCamLookSlider(gizmo.FocusCamera);
    }

    /// <summary>Lays the view ring around the ball's outline.</summary>
    public void UpdateCamLookSlider(Camera camera)
    {
        if (!ViewRing.IsBorderVisible) return;
        var zoom = Ball.GetZoomFactor(camera);
        // The offset grows with the same zoom as the ball: a real radius of 10, a zoom of 2 and an
        // offset of 0.5 give 10 + 2 * 0.5 = 11.
        var radius = Ball.GetRealSphereRadius(zoom) + zoom * look.CamLookSliderRadiusOffset;
        ViewRing.MakePolySphereBorder(gizmo.Transform.Position3D, radius, ViewRingPoints, camera);
    }

    public void FitTo(Camera camera)
    {
        Ball.ApplyZoomFactor(camera);
        allRings.ApplyZoomFactor(camera);
        UpdateCamLookSlider(camera);
    }

    public void PrepareDrag(int handleId)
    {
        if (handleId != Ball.HandleId) return;
        var view = gizmo.FocusCamera.Transform;
        // The camera's up and right axes and the snap steps are read at this call, so it must run
        // anew for each drag of the ball to pick up a moved camera or changed settings.
        ballDrag.SetWorkData(new(
            -Vector2.UnitX, Vector2.UnitY, view.Up, view.Right, settings.SnapMode, settings.CamUpSnapStep, settings.CamRightSnapStep));
    }

    public void RenderRingsAndBall(Camera camera)
    {
        foreach (var ring in rings) ring.Render(camera);
        Ball.Render(camera);
    }
}
