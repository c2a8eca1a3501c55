namespace Zarn;

/// <summary>Keeps a scene gizmo in the corner of its scene camera that its look and feel names, with room for its label.</summary>
sealed class CornerViewport(SceneGizmo sceneGizmo) : ISceneGizmoCamViewportUpdater
{
    public void Update(ZarnSceneGizmoCamera sceneGizmoCamera)
    {
        var look = sceneGizmo.LookAndFeel;
        var area = sceneGizmoCamera.SceneCamera!.PixelRect;
        var size = new Vector2(look.ScreenSize);
        var isLeft = look.ScreenCorner is SceneGizmoScreenCorner.TopLeft or SceneGizmoScreenCorner.BottomLeft;
        var isTop = look.ScreenCorner is SceneGizmoScreenCorner.TopLeft or SceneGizmoScreenCorner.TopRight;
        var corner = new Vector2(
            isLeft ? area.Min.X : area.Max.X - size.X,
            isTop ? area.Max.Y - size.Y : area.Min.Y + look.CalculateMaxPrjSwitchLabelRectSize().Y);
        sceneGizmoCamera.Camera.Viewport = new((corner + look.ScreenOffset) / Screen.Size, size / Screen.Size);
    }
}
