namespace Zarn;

/// <summary>
/// A flat slider that drags along its right and up axes, or turns about its normal. Each of its forms has a border, which shares the
/// slider's handle but is shown and hidden separately.
/// </summary>
public abstract class GizmoPlaneSlider : GizmoSlider
{
    private protected GizmoPlaneSlider(Gizmo gizmo, int handleId, GizmoDimension dimension) : base(gizmo, handleId, dimension) =>
        SetDragChannel(GizmoDragChannel.Offset);

    public abstract override GizmoPlaneSliderSettings Settings { get; }
    public bool IsBorderVisible => Border.IsVisible;
    public bool IsBorderHoverable => Border.IsHoverable;
    public int ScaleDragAxisIndexRight { get; set; }
    public int ScaleDragAxisIndexUp { get; set; } = 1;
    public float TotalDragScaleRight => ScaleDrag.TotalScale0;
    public float TotalDragScaleUp => ScaleDrag.TotalScale1;
    public float RelativeDragScaleRight => ScaleDrag.RelativeScale0;
    public float RelativeDragScaleUp => ScaleDrag.RelativeScale1;

    /// <summary>The border of the current form.</summary>
    internal GizmoBorder Border => Forms[PlaneType].Border;

    private protected override GizmoDblAxisOffsetDrag3D OffsetDrag { get; } = new();
    private protected override GizmoDblAxisScaleDrag3D ScaleDrag { get; } = new();
    private protected override IGizmoPartController Controller => Forms[PlaneType].Controller;
    private protected (IGizmoPartController Controller, GizmoBorder Border)[] Forms { get; init; } = [];
    private protected abstract int PlaneType { get; }

    public void SetBorderVisible(bool isVisible)
    {
        if (isVisible == IsBorderVisible) return;
        foreach (var form in Forms) form.Border.SetVisible(isVisible);
    }

    public void SetBorderHoverable(bool isHoverable)
    {
        foreach (var form in Forms) form.Border.SetHoverable(isHoverable);
    }

    public override void Refresh()
    {
        base.Refresh();
        Border.Refresh();
    }

    private protected override void UpdateTransforms(Camera camera)
    {
        base.UpdateTransforms(camera);
        Border.UpdateTransforms(camera);
    }

    private protected void PrepareOffset(Vector3 origin, Vector3 right, Vector3 up) =>
        OffsetDrag.SetWorkData(new(origin, right, up, Settings.OffsetSnapStepRight, Settings.OffsetSnapStepUp));

    private protected void PrepareScale(Vector3 origin, Vector3 right, Vector3 up) =>
        ScaleDrag.SetWorkData(new(ScaleDragAxisIndexRight, ScaleDragAxisIndexUp, origin, right, up, Settings.ProportionalScaleSnapStep));
}
