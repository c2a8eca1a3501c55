/*
 * Joins the shared move handles with a cap in the middle that marks the gizmo's position. The base
 * class calls the overrides here: on attaching it creates, connects and refreshes the parts, and
 * at the start of each update it follows the hotkeys and refreshes again. The handles keep the
 * mode, and the cap's visibility is derived from it at each refresh.
 */
namespace Zarn;

/// <summary>Moves along an axis, in a plane, across the screen (the 2D mode), or from vertex to vertex.</summary>
public sealed class MoveGizmo
    : MovingGizmo<MoveGizmoLookAndFeel3D, MoveGizmoSettings3D, MoveGizmoHotkeys, MoveGizmoLookAndFeel2D, MoveGizmoSettings2D>
{
    /// <summary>
    /// Null until the gizmo is attached, as is move, so the public methods that reach into the
    /// parts must wait for that.
    /// </summary>
    GizmoCap3D midCap = null!;

    public VertexSnapState GetVertexSnapState() => move.VertexSnapState;
    public float GetZoomFactor(Vector3 position, Camera? camera = null) => ZoomFactor(LookAndFeel3D.UseZoomFactor, position, camera);
    public override bool OwnsHandle(int handleId) => move.Owns(handleId) || handleId == midCap.HandleId;
    public override void SetSnapEnabled(bool enabled) => move.SetSnapEnabled(enabled);
    public void SetAxesLinesHoverable(bool hoverable) => move.Sliders.Lines.SetHoverable(hoverable);
    public void SetVertexSnapTargetObjects(IEnumerable<SceneObject>? objects) => move.SetVertexSnapTargetObjects(objects);

    /// <summary>Ignored during a drag and in the 2D mode.</summary>
    public void SetVertexSnapEnabled(bool enabled)
    {
        move.SetVertexSnapEnabled(enabled);
        // Shows the new mode at once instead of at the next update.
        RefreshParts();
    }

    private protected override void CreateParts()
    {
        midCap = new(Gizmo, GizmoHandleId.MidDisplayCap);
        // The cap is for display and cannot be hovered, yet OwnsHandle still claims its id.
        midCap.SetHoverable(false);
        move = new(this);
    }

    private protected override void ConnectParts()
    {
        LookAndFeel3D.ConnectMidCapLookAndFeel(midCap);
        move.Connect(LookAndFeel3D, Settings3D);
        move.Connect(LookAndFeel2D, Settings2D);
    }

    private protected override void RefreshParts()
    {
        // Leaving normal mode hides the cap whatever the look says.
        midCap.SetVisible(LookAndFeel3D.IsMidCapVisible && move.IsInNormalMode);
        move.Refresh();
    }

    private protected override void FollowOnScreen(Camera camera) => move.FollowOnScreen(camera);

    private protected override void FitPartsTo(Camera camera)
    {
        midCap.ApplyZoomFactor(camera);
        move.FitTo(camera);
    }

    private protected override void RenderParts(Camera camera)
    {
        move.Sliders.Lines.RenderSorted(camera);
        midCap.Render(camera);
        move.Sliders.Planes.Render(camera);
        move.RenderScreenParts(camera);
    }
}
