namespace Zarn;

/// <summary>A slider along one axis, with a cap at its end. The two drag as one and light up together.</summary>
public abstract class GizmoLineSlider : GizmoSlider
{
    private protected GizmoLineSlider(Gizmo gizmo, int handleId, GizmoDimension dimension) : base(gizmo, handleId, dimension)
    {
        gizmo.PreHoverEnter += (_, id) => HighlightPartner(id, true);
        gizmo.PreHoverExit += (_, id) => HighlightPartner(id, false);
        gizmo.PostDisabled += _ => SetHighlighted(false);
    }

    public abstract override GizmoLineSliderSettings Settings { get; }
    /// <summary>The component of the gizmo's drag scale that this slider changes.</summary>
    public int ScaleDragAxisIndex { get; set; }
    public float TotalDragScale => ScaleDrag.TotalScale;
    public float RelativeDragScale => ScaleDrag.RelativeScale;

    internal abstract GizmoCap Cap { get; }

    private protected override GizmoSglAxisOffsetDrag3D OffsetDrag { get; } = new();
    private protected override GizmoSglAxisScaleDrag3D ScaleDrag { get; } = new();

    public override void SetDragChannel(GizmoDragChannel dragChannel)
    {
        base.SetDragChannel(dragChannel);
        Cap.DragSession = Handle.DragSession;
    }

    public override void Refresh()
    {
        Cap.GenericHoverPriority.Value = GenericHoverPriority.Value;
        Cap.HoverPriority2D.Value = HoverPriority2D.Value;
        Cap.HoverPriority3D.Value = HoverPriority3D.Value;
        base.Refresh();
    }

    private protected override bool Owns(int handleId) => handleId == HandleId || handleId == Cap.HandleId;

    /// <inheritdoc cref="GizmoCap.SetHighlighted"/>
    private protected abstract void SetHighlighted(bool isHighlighted);

    /// <summary>Ends the construction, once the cap and the controllers exist.</summary>
    private protected void Connect()
    {
        AddTargetTransform(Cap.Transform);
        SetDragChannel(GizmoDragChannel.Offset);
        Refresh();
    }

    private protected void PrepareOffset(Vector3 origin, Vector3 axis) =>
        OffsetDrag.SetWorkData(new(origin, axis, Settings.OffsetSnapStep));

    private protected void PrepareScale(Vector3 origin, Vector3 axis) =>
        ScaleDrag.SetWorkData(new(ScaleDragAxisIndex, origin, axis, Settings.ScaleSnapStep, EntityScale: 1));

    void HighlightPartner(int hoveredId, bool isHighlighted)
    {
        if (hoveredId == HandleId) Cap.SetHighlighted(isHighlighted);
        else if (hoveredId == Cap.HandleId) SetHighlighted(isHighlighted);
    }
}
