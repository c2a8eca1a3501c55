using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>The working camera and the cameras of the scene; also keeps the overlays that are drawn over what they see.</summary>
public sealed class CameraCom : ComSingleton<CameraCom>
{
    static readonly Vector3 defaulCmaeraPos = new(-1.43419f, 2.06194f, 3.579867f);
    static readonly Vector3 defaulCmaeraAngle = new(15.396f, 158.168f, 0);

    readonly Dictionary<GLRenderLayer, Action<Camera>> glRenderDir = [];
    CameraNode? curCameraNode;
    Camera? _renderCamera;

    static LayerCom layerCom => World.Com<LayerCom>();
    static InputCom inputCom => World.Com<InputCom>();

    /// <summary>What the working camera turns about and looks at.</summary>
    public Vector3 targetPos { get; set; }

    public bool IsShowGrid => curCameraNode is { IsShowGrid: true };

    public CameraNode? GetCurVCameraNode() => curCameraNode;

    /// <summary>The working camera has moved.</summary>
    public void UpdateArchiveCameraPos() { }

    /// <summary>The working camera has come to a place that undo should know.</summary>
    public void SaveVirtualCamera() { }

    /// <summary>One for each layer; it is called for each camera that shows the scene, after the scene.</summary>
    public void RegistGLRenderLayer(GLRenderLayer layer, Action<Camera> draw) => glRenderDir[layer] = draw;
    public void RemoveGLRenderLayer(GLRenderLayer layer) => glRenderDir.Remove(layer);

    /// <summary>The two that every scene has.</summary>
    public void CreateDefaultCamera()
    {
        World.Com<AssetsCom>().AddCamera(0);
        World.Com<AssetsCom>().AddCamera(1);
    }

    /// <summary>The working camera takes the place and the lens of one that a background brought along.</summary>
    public void SetCurCamera(Camera camera)
    {
        var (from, view) = (camera.Transform, inputCom.optCamera);
        (view.Transform.Position, view.Transform.Rotation) = (from.Position, from.Rotation);
        (view.FieldOfView, view.Near, view.Far) = (camera.FieldOfView, camera.Near, camera.Far);
        var root = from;
        while (root.Parent != null) root = root.Parent;
        targetPos = from.Position + from.Forward * Vector3.Distance(root.Position, from.Position);
        inputCom.UpdateCameraAngleData();
    }

    protected override void Created()
    {
        On<SetViewMode>(Method.SetViewMode, _ => { if (layerCom.layers.Alive()) inputCom.UpdateCameraAngleData(); });
        World.Com<SceneCom>().finLoadScene += _ => ResetCameraPos();
    }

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

    void ResetCameraPos()
    {
        Log.Info("ResetCameraPos()");
        inputCom.StopCameraOptCoroutine();
        foreach (var camera in (ReadOnlySpan<Camera>)[layerCom.cameraMain, layerCom.cameraDeputy])
            (camera.Transform.LocalPosition, camera.Transform.LocalEuler) = (defaulCmaeraPos, defaulCmaeraAngle);
        inputCom.UpdateCameraAngleData();
        curCameraNode = new() { Name = "c_0", IsShowGrid = true, CanLateralTilt = true };
        targetPos = Vector3.UnitY;   // on the view's axis, four metres ahead
    }

    void Begin(Camera camera) => _renderCamera = camera;
    void End(Camera camera) => _renderCamera = null;

    void DrawOverlays(Camera _)
    {
        if (_renderCamera is not { } camera || !inputCom.isShowGL) return;
        Draw(GLRenderLayer.SKYBOX, camera);
        if (!layerCom.CheckRenderCameraWithOutMini(camera)) return;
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
