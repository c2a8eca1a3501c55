/*
 * Puts the move, rotation and scale handles on one gizmo and settles how they share it. Hover
 * priorities, set once on creation, decide which group wins under the pointer. Each refresh works
 * out from the dragged handle and the move mode which groups to hide, and then refreshes them.
 * Rendering interleaves the groups instead of finishing one before the next.
 */
namespace Zarn;

/// <summary>
/// GetMvVertexSnapState casts to this type by number, so the members must keep the same values as
/// those of VertexSnapState.
/// </summary>
public enum MvVertexSnapState { SelectingPivot, Snapping, Inactive }

/// <summary>The move handles (Mv), the rotation handles (Rt) and the uniform scale cube (Sc) in one gizmo.</summary>
public sealed class UniversalGizmo
    : MovingGizmo<UniversalGizmoLookAndFeel3D, UniversalGizmoSettings3D, UniversalGizmoHotkeys,
        UniversalGizmoLookAndFeel2D, UniversalGizmoSettings2D>
{
    RotationHandles rotation = null!;
    ScaleKnob scale = null!;

    public MvVertexSnapState GetMvVertexSnapState() => (MvVertexSnapState)move.VertexSnapState;
    public float GetMvZoomFactor(Vector3 position, Camera? camera = null) => ZoomFactor(LookAndFeel3D.Mv.UseZoomFactor, position, camera);
    public float GetRtZoomFactor(Vector3 position, Camera? camera = null) => ZoomFactor(LookAndFeel3D.Rt.UseZoomFactor, position, camera);
    public float GetScZoomFactor(Vector3 position, Camera? camera = null) => ZoomFactor(LookAndFeel3D.Sc.UseZoomFactor, position, camera);

    public bool IsMoveHandle(int handleId) => move.Owns(handleId);
    public bool IsRotationHandle(int handleId) => rotation.Owns(handleId);
    public bool IsScaleHandle(int handleId) => scale.Owns(handleId);
    public override bool OwnsHandle(int handleId) => IsMoveHandle(handleId) || IsRotationHandle(handleId) || IsScaleHandle(handleId);
    /// <summary>
    /// Asks IsDragged first, so a handle id counts just while a drag is going on.
    /// </summary>
    public bool IsDraggingMoveHandle() => Gizmo.IsDragged && IsMoveHandle(Gizmo.DragHandleId);
    public bool IsDraggingRotationHandle() => Gizmo.IsDragged && IsRotationHandle(Gizmo.DragHandleId);
    public bool IsDraggingScaleHandle() => Gizmo.IsDragged && IsScaleHandle(Gizmo.DragHandleId);

    public void SetMvAxesLinesHoverable(bool hoverable) => move.Sliders.Lines.SetHoverable(hoverable);
    public void SetRtMidCapHoverable(bool hoverable) => rotation.Ball.SetHoverable(hoverable);
    public void SetMvVertexSnapTargetObjects(IEnumerable<SceneObject>? objects) => move.SetVertexSnapTargetObjects(objects);
    public void SetScaleGuideTargetObjects(IEnumerable<SceneObject>? objects) => scale.GuideTargets = objects;

    public override void SetSnapEnabled(bool enabled)
    {
        move.SetSnapEnabled(enabled);
        rotation.SetSnapEnabled(enabled);
        scale.SetSnapEnabled(enabled);
    }

    /// <summary>Ignored during a drag and in the 2D mode.</summary>
    public void SetMvVertexSnapEnabled(bool enabled)
    {
        move.SetVertexSnapEnabled(enabled);
        RefreshParts();
    }

    public override void OnGizmoAttemptHandleDragBegin(int handleId)
    {
        // Both groups are given the id, whichever of them owns the handle, because the drag has
        // yet to begin and they set up their own data for it.
        rotation.PrepareDrag(handleId);
        scale.PrepareDrag(handleId);
    }

    /// <summary>
    /// Hides the other groups as soon as the drag begins, and the call at its end brings them back,
    /// without waiting for the next update.
    /// </summary>
    public override void OnGizmoDragBegin(int handleId) => RefreshParts();
    public override void OnGizmoDragEnd(int handleId) => RefreshParts();

    private protected override void CreateParts()
    {
        move = new(this);
        rotation = new(Gizmo);
        scale = new(Gizmo);
        // Each call builds on the one before: lines rank above rings, planes above lines, and the
        // scale cube above planes. All three groups must exist before this point, since the
        // priorities are read from them.
        move.Sliders.Lines.Make3DHoverPriorityHigherThan(rotation.RingPriority);
        move.Sliders.Planes.Make3DHoverPriorityHigherThan(move.Sliders.LinePriority);
        scale.Cap.HoverPriority3D.MakeHigherThan(move.Sliders.PlanePriority);
    }

    private protected override void ConnectParts()
    {
        // Each group gets its own section of the shared look and settings. The move handles are
        // connected twice, for their 3D and their 2D parts.
        move.Connect(LookAndFeel3D.Mv, Settings3D.Mv);
        move.Connect(LookAndFeel2D.Mv, Settings2D.Mv);
        rotation.Connect(LookAndFeel3D.Rt, Settings3D.Rt);
        scale.Connect(LookAndFeel3D.Sc, Settings3D.Sc);
    }

    // A drag hides the other groups, except for the scale cube, which stays to mark the pivot.
    private protected override void RefreshParts()
    {
        // Must be set before the Refresh calls below, which act on it. Dragging a ring hides the
        // move handles, dragging a move handle hides the rings, and dragging the cube hides both.
        move.Hidden = IsDraggingRotationHandle() || IsDraggingScaleHandle();
        // The rings also go away outside the normal mode, even with no drag.
        rotation.Hidden = IsDraggingMoveHandle() || IsDraggingScaleHandle() || !move.IsInNormalMode;
        move.Refresh();
        rotation.Refresh();
        // Tests the 2D mode alone, so the cube stays visible during vertex snapping, when the
        // rings are hidden.
        scale.Refresh(show: LookAndFeel3D.IsScMidCapVisible && !move.Is2DModeEnabled);
    }

    private protected override void FollowOnScreen(Camera camera)
    {
        // Both groups have parts that are placed on the screen and must be moved along with the
        // gizmo. The scale cube is not among them.
        move.FollowOnScreen(camera);
        rotation.UpdateCamLookSlider(camera);
    }

    private protected override void FitPartsTo(Camera camera)
    {
        // Runs before rendering when there are several render cameras, since sizes fitted to one
        // camera would be wrong for another.
        move.FitTo(camera);
        rotation.FitTo(camera);
        scale.Cap.ApplyZoomFactor(camera);
    }

    private protected override void RenderParts(Camera camera)
    {
        rotation.RenderRingsAndBall(camera);
        move.Sliders.Lines.RenderSorted(camera);
        rotation.ViewRing.Render(camera);
        move.Sliders.Planes.Render(camera);
        scale.Cap.Render(camera);
        move.RenderScreenParts(camera);
        // Unlike in the scale gizmo, just the cube brings up the guide, as there are no scale
        // sliders here.
        if (IsDraggingScaleHandle()) scale.RenderGuide(camera);
    }
}
