using Tovix.Platform;

namespace Tovix3;

// Lines and handles over the scene: one callback for each layer, always in the same order.
public sealed partial class CameraCom
{
    internal readonly Dictionary<GLRenderLayer, Action<Camera>> glRenderDir = [];
    Camera? _renderCamera;

    /// <summary>One for each layer; it is called for each camera that shows the scene, after the scene.</summary>
    public void RegistGLRenderLayer(GLRenderLayer layer, Action<Camera> draw) => glRenderDir[layer] = draw;
    public void RemoveGLRenderLayer(GLRenderLayer layer) => glRenderDir.Remove(layer);

    protected override void TurnedOn()
    {
        Drawing.BeginCamera += Begin;
        Drawing.SceneDrawn += DrawOverlays;
        Drawing.EndCamera += End;
    }

    protected override void TurnedOff()
    {
        Drawing.BeginCamera -= Begin;
        Drawing.SceneDrawn -= DrawOverlays;
        Drawing.EndCamera -= End;
    }

    void Begin(Camera camera) => _renderCamera = camera;
    void End(Camera camera) => _renderCamera = null;

    void DrawOverlays(Camera _)
    {
        if (_renderCamera is not { } camera || !InputCom.Get.isShowGL) return;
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
