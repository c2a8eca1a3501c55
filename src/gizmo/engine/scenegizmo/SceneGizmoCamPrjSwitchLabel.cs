/*
 * Joins a 2D quad, which takes the hover and the pick, to a picture drawn in OnGUI around the
 * quad's centre. Place sets the quad at each PreUpdateBegin, so drawing relies on the last update.
 * Outside a projection switch one picture is drawn, and during one the two are cross-faded.
 */
namespace Zarn;

/// <summary>The name of the current projection, just below the scene gizmo's viewport. Picking it switches the projection.</summary>
public sealed class SceneGizmoCamPrjSwitchLabel
{
    readonly SceneGizmo sceneGizmo;
    readonly QuadShape2D quad = new();

    public SceneGizmoCamPrjSwitchLabel(SceneGizmo sceneGizmo)
    {
        this.sceneGizmo = sceneGizmo;
        Handle = sceneGizmo.Gizmo.CreateHandle(GizmoHandleId.SceneGizmoCamPrjSwitchLabel)!;
        Handle.Add2DShape(quad);
        sceneGizmo.Gizmo.PreUpdateBegin += _ => Place();
        sceneGizmo.Gizmo.PreHandlePicked += (_, id) =>
        {
            if (id == Id) ZarnFocusCamera.Get!.PerformProjectionSwitch();
        };
    }

    public GizmoHandle Handle { get; }
    public int Id => Handle.Id;

    SceneGizmoLookAndFeel Style => sceneGizmo.LookAndFeel;
    Camera GizmoCamera => sceneGizmo.SceneGizmoCamera.Camera;

    public void OnGUI()
    {
        if (!Style.IsCamPrjSwitchLabelVisible) return;
        var focusCamera = ZarnFocusCamera.Get!;
        // The focus camera may be switching while this gizmo shows another camera, and the label
        // must then stay still.
        if (sceneGizmo.SceneCamera != focusCamera.TargetCamera || !focusCamera.IsDoingProjectionSwitch)
        {
            Draw(GizmoCamera.Orthographic, opacity: 1);
            return;
        }
        var toOrtho = focusCamera.PrjSwitchTransitionType != CameraPrjSwitchTransition.Type.ToPerspective;
        // The opacities always add up to 1. A progress of 0.25 eases to 0.156, so the old picture
        // is drawn at 0.844.
        var eased = Maths.SmoothStep(0, 1, focusCamera.PrjSwitchProgress);
        Draw(!toOrtho, 1 - eased);
        Draw(toOrtho, eased);
    }

    void Place()
    {
        Handle.Is2DVisible = Style.IsCamPrjSwitchLabelVisible;
        // Sized for the larger picture, so the pick area doesn't change with the projection.
        var rect = new Rect(Vector2.Zero, Style.CalculateMaxPrjSwitchLabelRectSize()).PlaceBelowCenterHrz(GizmoCamera.PixelRect);
        quad.Center = rect.Center;
        quad.Size = rect.Size;
    }

    void Draw(bool orthographic, float opacity)
    {
        var picture = orthographic ? Style.CamOrthoModeLabelTexture : Style.CamPerspModeLabelTexture;
        GUIEx.PushColor(Style.CamPrjSwitchLabelTint * new Vector4(1, 1, 1, opacity));
        GUI.DrawTexture(RectEx.FromCenterAndSize(quad.Center, new(picture.Width, picture.Height)).InvertScreenY(), picture);
        GUIEx.PopColor();
    }
}
