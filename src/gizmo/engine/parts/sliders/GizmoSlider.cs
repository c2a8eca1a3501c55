/*
 * Keeps a slider's three pointer drags in one array, so that targets and snapping reach them all,
 * and gives the handle one of them as its drag session. Two gizmo events steer the work: before a
 * drag begins, the slider that owns the handle fills in the work data through PrepareDrag, and
 * before a drag update a rotating 2D slider turns its own Transform. Subclasses supply the offset
 * and scale drags and can widen Owns to more handles.
 */
namespace Zarn;

/// <summary>A part that owns an offset, a rotation and a scale drag, of which its handle runs the one for its drag channel.</summary>
public abstract class GizmoSlider : GizmoPart, IGizmoSlider
{
    readonly GizmoPointerDrag[] drags;

    private protected GizmoSlider(Gizmo gizmo, int handleId, GizmoDimension dimension) : base(gizmo, handleId, dimension)
    {
        // These getters are virtual and run before a subclass's constructor body, so a subclass
        // must create its drags in initializers. A null drag would fail in AddTargetTransform just
        // below.
        drags = [OffsetDrag, RotationDrag, ScaleDrag];
        AddTargetTransform(gizmo.Transform);
        AddTargetTransform(Transform);
        gizmo.PreDragBeginAttempt += (_, id) =>
        {
            if (Owns(id)) PrepareDrag();
        };
        // Needs no Owns test, because RotationDrag belongs to this slider alone and IsRotating is
        // false while another slider is dragged.
        gizmo.PreDragUpdate += (_, _) =>
        {
            if (dimension == GizmoDimension.Dim2D && IsRotating) Transform.Rotate2D(RelativeDragRotation);
        };
    }

    public abstract GizmoSliderSettings Settings { get; }
    public GizmoDragChannel DragChannel { get; private set; }
    public bool IsDragged => Gizmo.IsDragged && Owns(Gizmo.DragHandleId);
    public bool IsMoving => OffsetDrag.IsActive;
    public bool IsRotating => RotationDrag.IsActive;
    public bool IsScaling => ScaleDrag.IsActive;
    public Vector3 TotalDragOffset => OffsetDrag.TotalDragOffset;
    public Vector3 RelativeDragOffset => OffsetDrag.RelativeDragOffset;
    /// <summary>In degrees.</summary>
    public float TotalDragRotation => RotationDrag.TotalRotation;
    public float RelativeDragRotation => RotationDrag.RelativeRotation;

    private protected abstract GizmoPointerDrag OffsetDrag { get; }
    private protected GizmoSglAxisRotationDrag3D RotationDrag { get; } = new();
    private protected abstract GizmoPointerDrag ScaleDrag { get; }

    /// <summary>With <see cref="GizmoDragChannel.None"/> the handle keeps the drag that it has.</summary>
    public virtual void SetDragChannel(GizmoDragChannel dragChannel)
    {
        DragChannel = dragChannel;
        // Find gives null when no drag has the channel, and the present session then stays.
        // DragChannel has changed even so: after None it reads None while the old drag still runs
        // the handle.
        Handle.DragSession = Array.Find(drags, drag => drag.DragChannel == dragChannel) ?? Handle.DragSession;
    }

    public void AddTargetTransform(GizmoTransform transform) => Array.ForEach(drags, drag => drag.AddTargetTransform(transform));
    public void AddTargetTransform(Transform transform) => Array.ForEach(drags, drag => drag.AddTargetTransform(transform));
    public void RemoveTargetTransform(GizmoTransform transform) => Array.ForEach(drags, drag => drag.RemoveTargetTransform(transform));
    public void RemoveTargetTransform(Transform transform) => Array.ForEach(drags, drag => drag.RemoveTargetTransform(transform));

    public void SetSnapEnabled(bool isEnabled)
    {
        foreach (var drag in drags) drag.IsSnapEnabled = isEnabled;
    }

    /// <summary>
    /// Sensitivities are copied, not read live, so a changed setting reaches the drags at the next
    /// Refresh.
    /// </summary>
    public override void Refresh()
    {
        OffsetDrag.Sensitivity = Settings.OffsetSensitivity;
        RotationDrag.Sensitivity = Settings.RotationSensitivity;
        ScaleDrag.Sensitivity = Settings.ScaleSensitivity;
        base.Refresh();
    }

    private protected virtual bool Owns(int handleId) => handleId == HandleId;

    /// <summary>Gives the drags their work data, just before one of them begins.</summary>
    private protected abstract void PrepareDrag();

    private protected void PrepareRotation(Vector3 pivot, Vector3 axis) =>
        RotationDrag.SetWorkData(new(pivot, axis, Settings.RotationSnapMode, Settings.RotationSnapStep));

    /// <summary>
    /// Takes the pivot to the near plane and turns about the camera's forward axis, so that the
    /// rotation lies in the plane of the screen.
    /// </summary>
    private protected void PrepareRotationOnScreen(Vector2 pivot)
    {
        var camera = Gizmo.FocusCamera;
        PrepareRotation(camera.ToWorld(pivot, camera.Near), camera.Transform.Forward);
    }
}
