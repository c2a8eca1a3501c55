/*
 * Drives a plane slider and the arrows around it, all of which drag on the Offset channel. The
 * constructor creates them, Connect gives them their look and settings, and Refresh sets
 * visibility and then positions. Arrow positions depend on the square's visibility and on the
 * gizmo's Position2D, so both must be current before the arrows are placed. Render draws the
 * arrows first and the square after them.
 */
namespace Zarn;

/// <summary>The handles of the move gizmo's 2D mode: a square on the screen, and an arrow on each of its sides.</summary>
sealed class ScreenSliders
{
    readonly Gizmo gizmo;
    readonly GizmoPlaneSlider2D square;
    readonly PerAxis<GizmoLineSlider2D> arrows;
    readonly GizmoLineSlider2DCollection allArrows = new();

    public ScreenSliders(Gizmo gizmo)
    {
        this.gizmo = gizmo;
        square = new(gizmo, GizmoHandleId.CamXYSlider);
        square.SetDragChannel(GizmoDragChannel.Offset);
        arrows = new(CreateArrow, dimensions: 2);
        allArrows.Make2DHoverPriorityLowerThan(square.HoverPriority2D);
    }

    public bool Owns(int handleId) => handleId == square.HandleId || allArrows.Contains(handleId) || allArrows.ContainsCapId(handleId);

    public void Connect(MoveGizmoLookAndFeel2D look, MoveGizmoSettings2D settings)
    {
        arrows.Each((axis, sign, arrow) => look.ConnectSliderLookAndFeel(arrow, axis, sign));
        arrows.Each((axis, sign, arrow) => settings.ConnectSliderSettings(arrow, axis, sign));
        look.ConnectDblSliderLookAndFeel(square);
        settings.ConnectDblSliderSettings(square);
    }

    public void SetSnapEnabled(bool enabled)
    {
        allArrows.SetSnapEnabled(enabled);
        square.SetSnapEnabled(enabled);
    }

    public void Refresh(MoveGizmoLookAndFeel2D look, bool show)
    {
        square.SetVisible(show && look.IsDblSliderVisible);
        square.SetBorderVisible(square.IsVisible);
        for (var axis = 0; axis < 2; axis++)
            for (var sign = AxisSign.Positive; sign <= AxisSign.Negative; sign++)
            {
                arrows[axis, sign].SetVisible(show && look.IsSliderVisible(axis, sign));
                arrows[axis, sign].Set2DCapVisible(show && look.IsSliderCapVisible(axis, sign));
            }
        // Hidden handles need no placement, so their drag origins and start positions stay as they
        // were until the next Refresh that shows them.
        if (!show) return;
        square.OffsetDragOrigin = gizmo.Transform.Position3D;
        allArrows.SetOffsetDragOrigin(gizmo.Transform.Position3D);
        arrows[0, AxisSign.Positive].StartPosition = StartAt(Shape2DExtentPoint.Right);
        arrows[1, AxisSign.Positive].StartPosition = StartAt(Shape2DExtentPoint.Top);
        arrows[0, AxisSign.Negative].StartPosition = StartAt(Shape2DExtentPoint.Left);
        arrows[1, AxisSign.Negative].StartPosition = StartAt(Shape2DExtentPoint.Bottom);
    }

    public void Render(Camera camera)
    {
        allArrows.Render(camera);
        square.Render(camera);
    }

    /// <summary>
    /// With the square visible, an arrow starts at the middle of that side; with it hidden, all
    /// arrows meet at the gizmo's screen position, so no gap is left where the square would be.
    /// </summary>
    Vector2 StartAt(Shape2DExtentPoint side) => square.IsVisible ? square.GetRealExtentPoint(side) : gizmo.Transform.Position2D;

    GizmoLineSlider2D CreateArrow(int axis, AxisSign sign)
    {
        // Two axes to each sign: axis 1 with a sign value of 1 gives 1 + 2 * 1 = 3, the offset
        // from both PCamXSlider and PCamXCap.
        var index = axis + 2 * (int)sign;
        var arrow = new GizmoLineSlider2D(gizmo, GizmoHandleId.PCamXSlider + index, GizmoHandleId.PCamXCap + index);
        arrow.SetDragChannel(GizmoDragChannel.Offset);
        arrow.MapDirection(axis, sign);
        allArrows.Add(arrow);
        return arrow;
    }
}
