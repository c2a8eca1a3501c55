using Tovix.Platform;

namespace Tovix3;

// Overlays such as lines and gizmos: one callback per layer, drawn in a fixed order.
public sealed partial class CameraCom
{
    internal readonly Dictionary<GLRenderLayer, Action<Camera>> glRenderDir = [];

    /// <summary>Sets the layer's callback. It is called after the scene pass of each camera that renders the scene.</summary>
    public void RegistGLRenderLayer(GLRenderLayer layer, Action<Camera> draw) => glRenderDir[layer] = draw;
    public void RemoveGLRenderLayer(GLRenderLayer layer) => glRenderDir.Remove(layer);

    protected override void TurnedOn() => Drawing.SceneDrawn += DrawOverlays;
    protected override void TurnedOff() => Drawing.SceneDrawn -= DrawOverlays;

    void DrawOverlays(Camera camera)
    {
        if (!InputCom.Get.isShowGL) return;
        Draw(GLRenderLayer.SKYBOX, camera);
        if (!LayerCom.Get.CheckRenderCameraWithOutMini(camera)) return;
        Draw(GLRenderLayer.SCENE_LINE, camera);
        Draw(GLRenderLayer.BONE, camera);
        Draw(GLRenderLayer.MODEL_SUBLINE, camera);
        Draw(GLRenderLayer.Range, camera);
    }

    void Draw(GLRenderLayer layer, Camera camera)
    {
        if (!glRenderDir.TryGetValue(layer, out var draw)) return;
        try { draw(camera); }
        catch (Exception e) { Log.Error($"The overlay {layer} failed", e); }
    }
}
