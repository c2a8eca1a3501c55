/*
 * Connects the toolkit's singletons at start-up and then drives them along two paths. Once per
 * frame, Update steps the focus camera, the scene and the gizmo engine in that order, provided the
 * focus camera has a living target. Separately, OnSceneDrawn has the engine draw its gizmos for
 * RenderCamera, which is found in a way that depends on the detected pipeline. The voting handlers
 * answer yes or no to questions from other singletons, for instance by whether a gizmo is being
 * dragged.
 */
namespace Zarn;

public enum RenderPipelineId { Standard, Scriptable, SecondScriptable }

/// <summary>The toolkit's root. It connects the other singletons, steps them in every frame, and has the gizmos drawn.</summary>
public sealed class ZarnApp : ToolkitSingleton<ZarnApp>, IZarnApplication, IUpdate
{
    public event Action? Initialized;

    /// <summary>The camera that is drawing, or that drew last.</summary>
    public Camera? RenderCamera { get; private set; }
    public RenderPipelineId RenderPipelineId { get; private set; }

    static ZarnGizmosEngine Engine => ZarnGizmosEngine.Get!;

    /// <summary>
    /// The result is stored, so a pipeline that changes later goes unnoticed until this is called
    /// again.
    /// </summary>
    public void DetectRenderPipeline() =>
        RenderPipelineId = Drawing.Pipeline == null ? RenderPipelineId.Standard : RenderPipelineId.Scriptable;

    protected override void Started()
    {
        // Comes before the scene gizmo test below, because the property starts as Standard and a
        // scriptable pipeline could otherwise get a scene gizmo too.
        DetectRenderPipeline();
        var focusCamera = ZarnFocusCamera.Get!;
        focusCamera.CanProcessInput += OnCanCameraProcessInput;
        focusCamera.CanUseScrollWheel += OnCanCameraUseScrollWheel;
        ZarnCameraViewports.Get.CameraAdded += OnViewportsCameraAdded;
        ZarnCameraViewports.Get.CameraRemoved += OnViewportCameraRemoved;
        ZarnScene.Get!.RegisterHoverableSceneEntityContainer(Engine);
        Engine.CanDoHoverUpdate += OnCanDoGizmoHoverUpdate;
        if (focusCamera.TargetCamera.Alive())
        {
            if (RenderPipelineId == RenderPipelineId.Standard) Engine.CreateSceneGizmo(focusCamera.TargetCamera);
            Engine.AddRenderCamera(focusCamera.TargetCamera);
        }
        ZarnMeshCompiler.CompileEntireScene();
        // Raised last, so that handlers find the events connected and a living target camera
        // already added to the engine.
        Initialized?.Invoke();
    }

    protected override void TurnedOn() => Drawing.BeginCamera += OnBeginCameraRendering;
    protected override void TurnedOff() => Drawing.BeginCamera -= OnBeginCameraRendering;

    protected override void Destroyed()
    {
        ZarnCameraViewports.Get.CameraAdded -= OnViewportsCameraAdded;
        ZarnCameraViewports.Get.CameraRemoved -= OnViewportCameraRemoved;
    }

    void IUpdate.Update(in Frame frame)
    {
        // There is no working camera while a scene loads.
        if (!ZarnFocusCamera.Get!.TargetCamera.Alive()) return;
        ZarnFocusCamera.Get.Update_SystemCall();
        ZarnScene.Get!.Update_SystemCall();
        Engine.Update_SystemCall();
    }

    /// <summary>Called when one of the engine's cameras has drawn the scene.</summary>
    internal void OnSceneDrawn()
    {
        if (!IsOn) return;
        // Here the camera is read at drawing time. Otherwise OnBeginCameraRendering has stored it,
        // and while it is still null nothing is drawn.
        if (RenderPipelineId == RenderPipelineId.Standard) RenderCamera = Camera.Current;
        if (RenderCamera != null) Engine.Render_SystemCall(RenderCamera);
    }

    internal void OnCanUndoRedo(UndoRedoOpType operation, YesNoAnswer answer) => Vote(answer, Engine.DraggedGizmo == null);
    void OnCanCameraProcessInput(YesNoAnswer answer) => Vote(answer, Engine.DraggedGizmo == null);
    void OnCanCameraUseScrollWheel(YesNoAnswer answer) => Vote(answer, !ZarnScene.Get!.IsAnyUIElementHovered());
    void OnCanDoGizmoHoverUpdate(YesNoAnswer answer) => answer.Yes();
    void OnViewportsCameraAdded(Camera camera) => Engine.AddRenderCamera(camera);
    /// <summary>
    /// Bypasses the Engine property, so that a camera removed when there is no engine is ignored
    /// instead of throwing.
    /// </summary>
    void OnViewportCameraRemoved(Camera camera) => ZarnGizmosEngine.Get?.RemoveRenderCamera(camera);

    void OnBeginCameraRendering(Camera camera)
    {
        if (RenderPipelineId != RenderPipelineId.Standard) RenderCamera = camera;
    }

    static void Vote(YesNoAnswer answer, bool allowed)
    {
        if (allowed) answer.Yes();
        else answer.No();
    }
}
