/*
 * Scales uniformly through a cap whose drag session is the drag object held here. Connect must
 * come first, as Refresh, PrepareDrag and RenderGuide read the look or settings that it stores.
 * Refresh updates visibility and sensitivity, and PrepareDrag supplies the view axes when the cap
 * is the dragged handle.
 */
namespace Zarn;

/// <summary>The cube that scales uniformly, and the guide that shows the axes of the scaled objects.</summary>
sealed class ScaleKnob
{
    readonly Gizmo gizmo;
    readonly GizmoUniformScaleDrag3D drag = new();
    readonly GizmoScaleGuide guide = new();
    ScaleGizmoLookAndFeel3D look = null!;
    ScaleGizmoSettings3D settings = null!;

    public ScaleKnob(Gizmo gizmo)
    {
        this.gizmo = gizmo;
        Cap = new(gizmo, GizmoHandleId.MidScaleCap) { DragSession = drag };
    }

    public GizmoCap3D Cap { get; }
    public IEnumerable<SceneObject>? GuideTargets { get; set; }

    public bool Owns(int handleId) => handleId == Cap.HandleId;
    public void SetSnapEnabled(bool enabled) => drag.IsSnapEnabled = enabled;

    public void Connect(ScaleGizmoLookAndFeel3D look, ScaleGizmoSettings3D settings)
    {
        this.look = look;
        this.settings = settings;
        look.ConnectMidCapLookAndFeel(Cap);
        look.ConnectGizmoScaleGuideLookAndFeel(guide);
    }

    public void Refresh(bool show)
    {
        Cap.SetVisible(show);
        drag.Sensitivity = settings.DragSensitivity;
    }

    public void PrepareDrag(int handleId)
    {
        var view = gizmo.FocusCamera.Transform;
        // Other handles leave the drag data untouched. For the cap, the axes, position and snap
        // step are those at the moment of this call.
        if (Owns(handleId)) drag.SetWorkData(new(view.Right, view.Up, Cap.Position, settings.UniformSnapStep));
    }

    public void RenderGuide(Camera camera)
    {
        if (look.IsScaleGuideVisible) guide.Render(WorldObjectEx.FilterParentsOnly(GuideTargets), camera);
    }
}
