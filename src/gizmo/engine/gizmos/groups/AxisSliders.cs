/*
 * Builds the line and plane sliders of one gizmo in the constructor, all on one drag channel, and
 * then steers them as a group. Connect hands each slider its look and settings. Refresh decides
 * what is visible and FitTo adapts sizes to a camera; both end in PlacePlanes, which positions the
 * plane sliders from the positive line sliders. The two private fields serve access by axis or
 * plane, while the Lines and Planes collections hold the same sliders for lookups by handle id and
 * for bulk calls.
 */
namespace Zarn;

/// <summary>The handles that the move and scale gizmos share: a capped slider for each signed axis, and a slider for each plane.</summary>
sealed class AxisSliders
{
    readonly Gizmo gizmo;
    readonly PerAxis<GizmoLineSlider3D> lines;

    // In the order of PlaneId: plane i spans the axes i and i + 1.
    readonly GizmoPlaneSlider3D[] planes = new GizmoPlaneSlider3D[3];

    public AxisSliders(Gizmo gizmo, GizmoDragChannel channel)
    {
        this.gizmo = gizmo;
        for (var i = 0; i < planes.Length; i++)
        {
            // The axes wrap round at the end: i = 2 gives right axis 2 and up axis (2 + 1) % 3 =
            // 0, so that slider spans Z and X. Handle ids are counted up from XYDblSlider, so the
            // enum must list the three plane ids in this same order.
            planes[i] = new(gizmo, GizmoHandleId.XYDblSlider + i) { ScaleDragAxisIndexRight = i, ScaleDragAxisIndexUp = (i + 1) % 3 };
            planes[i].SetDragChannel(channel);
            Planes.Add(planes[i]);
        }
        lines = new((axis, sign) =>
        {
            // Ids are grouped by sign, three axes to a group: axis 1 with a sign value of 1 gives
            // 1 + 3 * 1 = 4, which is the offset from both PXSlider and PXCap.
            var index = axis + 3 * (int)sign;
            var line = new GizmoLineSlider3D(gizmo, GizmoHandleId.PXSlider + index, GizmoHandleId.PXCap + index);
            line.ScaleDragAxisIndex = axis;
            line.SetDragChannel(channel);
            line.MapDirection(axis, sign);
            Lines.Add(line);
            return line;
        });
    }

    public GizmoLineSlider3DCollection Lines { get; } = new();
    public GizmoPlaneSlider3DCollection Planes { get; } = new();
    public Priority LinePriority => lines.First.HoverPriority3D;
    public Priority PlanePriority => planes[0].HoverPriority3D;

    public bool Owns(int handleId) => Lines.Contains(handleId) || Lines.ContainsCapId(handleId) || Planes.Contains(handleId);

    public void Connect(AxisSlidersLookAndFeel3D look, AxisSlidersSettings3D settings)
    {
        lines.Each((axis, sign, line) => look.ConnectSliderLookAndFeel(line, axis, sign));
        lines.Each((axis, sign, line) => settings.ConnectSliderSettings(line, axis, sign));
        for (var i = 0; i < planes.Length; i++)
        {
            look.ConnectDblSliderLookAndFeel(planes[i], (PlaneId)i);
            settings.ConnectDblSliderSettings(planes[i], (PlaneId)i);
        }
    }

    /// <summary>Makes the line sliders stretch while a plane slider that spans their axis is dragged.</summary>
    public void StretchLinesWithPlanes()
    {
        foreach (var plane in planes)
            Lines.RegisterScalerHandle(plane.HandleId, [plane.ScaleDragAxisIndexRight, plane.ScaleDragAxisIndexUp]);
    }

    public void SetSnapEnabled(bool enabled)
    {
        Lines.SetSnapEnabled(enabled);
        Planes.SetSnapEnabled(enabled);
    }

    /// <summary>Of the kinds that are wanted, shows the sliders that the look has switched on.</summary>
    public void Refresh(AxisSlidersLookAndFeel3D look, bool showLines, bool showPlanes)
    {
        for (var i = 0; i < 3; i++)
        {
            for (var sign = AxisSign.Positive; sign <= AxisSign.Negative; sign++)
            {
                lines[i, sign].SetVisible(showLines && look.IsSliderVisible(i, sign));
                lines[i, sign].Set3DCapVisible(showLines && look.IsSliderCapVisible(i, sign));
            }
            planes[i].SetVisible(showPlanes && look.IsDblSliderVisible((PlaneId)i));
            planes[i].SetBorderVisible(planes[i].IsVisible);
        }
        PlacePlanes(gizmo.FocusCamera);
    }

    public void FitTo(Camera camera)
    {
        Lines.ApplyZoomFactor(camera);
        Planes.ApplyZoomFactor(camera);
        PlacePlanes(camera);
    }

    void PlacePlanes(Camera camera)
    {
        for (var i = 0; i < planes.Length; i++)
        {
            // Hidden planes keep their old placement, which is why Refresh has to set the
            // visibility before it calls this method.
            if (!planes[i].IsVisible) continue;
            var first = lines[i, AxisSign.Positive];
            var second = lines[(i + 1) % 3, AxisSign.Positive];
            planes[i].MakeSliderPlane(gizmo.Transform, (PlaneId)i, first, second, camera);
        }
    }
}
