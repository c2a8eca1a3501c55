/*
 * Combines axis sliders for one or two axes with a knob in the middle for all three. The
 * multi-axis mode decides whether the plane handles or the knob are shown, while the axis lines
 * stay in both modes. Hotkeys set the mode at the start of each update, and the refresh that
 * follows applies it to the parts.
 */
namespace Zarn;

public enum GizmoMultiAxisScaleMode { DoubleAxis, Uniform }

/// <summary>Reports a scale along one axis, two axes or all three. Its own transform stays as it is.</summary>
public sealed class ScaleGizmo : TransformGizmo<ScaleGizmoLookAndFeel3D, ScaleGizmoSettings3D, ScaleGizmoHotkeys>
{
    AxisSliders sliders = null!;
    ScaleKnob knob = null!;

    /// <summary>Whether the triangles or the mid cap are shown.</summary>
    public GizmoMultiAxisScaleMode MultiAxisScaleMode { get; private set; } = GizmoMultiAxisScaleMode.Uniform;
    public bool UseMultiAxisScaleModeHotkey { get; set; } = true;

    public float GetZoomFactor(Vector3 position, Camera? camera = null) => ZoomFactor(LookAndFeel3D.UseZoomFactor, position, camera);
    public override bool OwnsHandle(int handleId) => sliders.Owns(handleId) || knob.Owns(handleId);
    public void SetAxesLinesHoverable(bool hoverable) => sliders.Lines.SetHoverable(hoverable);
    /// <summary>
    /// Keeps the sequence for the guide that is rendered during a drag.
    /// </summary>
    public void SetScaleGuideTargetObjects(IEnumerable<SceneObject>? objects) => knob.GuideTargets = objects;

    public override void SetSnapEnabled(bool enabled)
    {
        knob.SetSnapEnabled(enabled);
        sliders.SetSnapEnabled(enabled);
    }

    /// <summary>Ignored during a drag.</summary>
    public void SetMultiAxisScaleMode(GizmoMultiAxisScaleMode mode)
    {
        // The hotkey asks for a mode at each update, so an unchanged mode returns here without a
        // second refresh. A key released during a drag takes effect at the first update after it.
        if (Gizmo.IsDragged || mode == MultiAxisScaleMode) return;
        MultiAxisScaleMode = mode;
        RefreshParts();
    }

    public override void OnGizmoAttemptHandleDragBegin(int handleId) => knob.PrepareDrag(handleId);

    private protected override void CreateParts()
    {
        // The knob comes first, because the lines below need its cap's hover priority and handle
        // id.
        knob = new(Gizmo);
        sliders = new(Gizmo, GizmoDragChannel.Scale);
        // Where the cap and a line are both under the pointer, the cap should win.
        sliders.Lines.Make3DHoverPriorityLowerThan(knob.Cap.HoverPriority3D);
        // The cap scales all three axes, so it is registered for the lines of axes 0, 1 and 2.
        sliders.Lines.RegisterScalerHandle(knob.Cap.HandleId, [0, 1, 2]);
        sliders.StretchLinesWithPlanes();
    }

    private protected override void ConnectParts()
    {
        knob.Connect(LookAndFeel3D, Settings3D);
        sliders.Connect(LookAndFeel3D, Settings3D);
    }

    private protected override void UpdateModes()
    {
        if (!UseMultiAxisScaleModeHotkey) return;
        // Holding the key gives the two-axis mode and letting go gives the uniform one, so a mode
        // set from code lasts just while this hotkey is turned off.
        var isHeld = Hotkeys.ChangeMultiAxisMode.IsActive();
        SetMultiAxisScaleMode(isHeld ? GizmoMultiAxisScaleMode.DoubleAxis : GizmoMultiAxisScaleMode.Uniform);
    }

    private protected override void RefreshParts()
    {
        var isUniform = MultiAxisScaleMode == GizmoMultiAxisScaleMode.Uniform;
        knob.Refresh(show: isUniform);
        sliders.Refresh(LookAndFeel3D, showLines: true, showPlanes: !isUniform);
    }

    private protected override void FitPartsTo(Camera camera)
    {
        knob.Cap.ApplyZoomFactor(camera);
        sliders.FitTo(camera);
    }

    private protected override void RenderParts(Camera camera)
    {
        sliders.Lines.RenderSorted(camera);
        sliders.Planes.Render(camera);
        knob.Cap.Render(camera);
        // The guide appears while a slider is dragged too, not just the knob.
        if (Gizmo.IsDragged && OwnsHandle(Gizmo.DragHandleId)) knob.RenderGuide(camera);
    }
}
