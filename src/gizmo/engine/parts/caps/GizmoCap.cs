namespace Zarn;

/// <summary>A knob that stands alone or at the end of a line slider. It has no drag of its own; its owner lends it one.</summary>
public abstract class GizmoCap : GizmoPart, IGizmoCap
{
    private protected GizmoCap(Gizmo gizmo, int handleId, GizmoDimension dimension) : base(gizmo, handleId, dimension) =>
        gizmo.PostDisabled += _ => SetHighlighted(false);

    public IGizmoDragSession? DragSession { get => Handle.DragSession; set => Handle.DragSession = value; }

    private protected abstract override IGizmoCapController Controller { get; }

    public void RegisterTransformAsDragTarget(IGizmoDragSession dragSession) => dragSession.AddTargetTransform(Transform);
    public void UnregisterTransformAsDragTarget(IGizmoDragSession dragSession) => dragSession.RemoveTargetTransform(Transform);

    /// <summary>The cap's extent along the slider that it caps.</summary>
    public float GetSliderAlignedRealLength(float zoomFactor = 1) => Controller.GetSliderAlignedRealLength(zoomFactor);

    /// <summary>Shows the hovered colours although the pointer is on another handle.</summary>
    internal abstract void SetHighlighted(bool isHighlighted);

    /// <summary>How far beyond a slider's end the cap's position lies. Inverted or not, the cap fills the same stretch.</summary>
    private protected float GetMountOffset(bool isInverted, float zoomFactor = 1) =>
        GetSliderAlignedRealLength(zoomFactor) * (isInverted ? 1 - Controller.Anchor : Controller.Anchor);
}
