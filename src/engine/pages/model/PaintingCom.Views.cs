using Tovix.Platform;
using static Tovix3.SetViewMode.Types;

namespace Tovix3.Painting;

// What the main view and the mini view show of the page: view modes, focus, the live blend and the final page.
public sealed partial class PaintingCom
{
    static readonly BlendDynamicPipeline livePipeline = new();
    static readonly BlendFocusPipeline liveFocusPipeline = new();
    static readonly BlendFinPagePipeline finalPipeline = new();
    static readonly BlendFinPageFocusPipeline finalFocusPipeline = new();

    readonly PageView mainView = new("MainView");
    readonly PageView miniView = new("MiniView");

    public ViewMode curViewMode { get; private set; }
    /// <summary>True while the input rests and the final page is shown.</summary>
    public bool isStopping { get; private set; }
    /// <summary>Whether the active panel of a manga page is shown alone.</summary>
    public bool IsFocusMode { get; private set; }

    public bool IsDefaultMode => curViewMode == ViewMode.Default;
    public bool IsCameraMode => curViewMode == ViewMode.Camera;
    /// <summary>Whether the mini view looks through a shot camera, and therefore shows the page.</summary>
    public static bool IsCameraModeMini => LayerCom.Get is { isMiniVOpen: true, miniCameraIndex: > 0 };

    bool MiniRepeatsMain => IsCameraMode && IsCameraModeMini && CameraCom.Get.mainVCameraId == LayerCom.Get.miniCameraIndex;

    void SetViewModeRecv(SetViewMode message)
    {
        curViewMode = message.Mode;
        if (IsManga && IsDepthCut && IsCameraMode) FocusMode(message.FocusMode, message.MixedViewSize ?? new());
        ShowPage();
    }

    void FocusMode(bool isOn, Size size)
    {
        IsFocusMode = isOn;
        if (!isOn)
        {
            ResCom.Get.CreateMainCameraRT((int)curGridRect.Size.X, (int)curGridRect.Size.Y);
            return;
        }
        var (width, height) = ResCom.ClampViewSize((int)size.Width, (int)size.Height);
        ResCom.Get.CreateMainCameraFocusRT(width, height);
        mainView.CreateFocusPAPRenderTex(width, height);
        miniView.CreateFocusPAPRenderTex(width, height);
    }

    /// <summary>Points both views at the textures that go with the current state.</summary>
    void ShowPage()
    {
        var stack = LayerCom.Get;
        if (!stack.layers.Alive()) return;
        ShowMainView();
        if (tempPaintingMsg == null) return;
        stack.SetOffset();
        if (!IsCameraModeMini) return;
        stack.SetMiniCameraRT(LiveTexture(miniView, stack.cameraMini));
        stack.ResizeMiniView();
    }

    void ShowMainView()
    {
        var stack = LayerCom.Get;
        var showsLayers = IsCameraMode && !isStopping;
        stack.SetDisplayLayer(showsLayers, showsLayers, main: true);
        if (tempPaintingMsg == null || IsDefaultMode) return;
        stack.SetMainCameraRT(isStopping && !IsManga ? context.rtDstBlend : LiveTexture(mainView, stack.cameraMain));
    }

    RenderTexture? LiveTexture(PageView view, Camera camera) =>
        view.Output(IsFocusMode) ?? (IsDepthCut ? ResCom.Get.GetLayerRT(camera) : camera.Target);

    void InputStop()
    {
        if (!preLoadTexDone || !LayerCom.Get.IsViewModeCamera) return;
        Log.Info("完整合图...");
        isStopping = true;
        BlendPageAfterPost(LayerCom.Get.cameraMain);
    }

    // The final page of a manga stays in place until the next live blend overwrites it.
    void InputReset()
    {
        if (!isStopping) return;
        isStopping = false;
        ShowMainView();
        Drawing.InvalidateOverlays();
    }

    /// <summary>Updates the view of the main or mini camera with that camera's new image. The page must be loaded.</summary>
    public void BlendPageAfterPost(Camera camera)
    {
        if (camera == LayerCom.Get.cameraMain) BlendPageMainCamera();
        else if (IsManga && IsCameraModeMini && !MiniRepeatsMain) BlendPageCamera(camera, miniView, isFinal: false);
    }

    // The camera also draws without input, as when an animation plays or a sky has loaded. The final page follows it.
    void BlendPageMainCamera()
    {
        if (!IsCameraMode) return;
        if (IsManga)
        {
            BlendPageCamera(LayerCom.Get.cameraMain, mainView, isFinal: isStopping);
            if (MiniRepeatsMain) Drawing.Blit(mainView.Output(IsFocusMode)!, miniView.Output(IsFocusMode)!);
        }
        else if (isStopping)
        {
            BlendFinalPage();
            ShowMainView();
        }
    }

    void BlendPageCamera(Camera camera, PageView view, bool isFinal)
    {
        var image = ResCom.Get.GetLayerRT(camera);
        context.rtTemp = view.Output(IsFocusMode)!;
        if (IsFocusMode) Run(isFinal ? finalFocusPipeline : liveFocusPipeline, image);
        else if (isFinal) Drawing.Blit(Run(finalPipeline, image), context.rtTemp);
        else
        {
            context.TempHoldsLivePage = view.HoldsLivePage;
            Run(livePipeline, image);
            view.MarkLive();
        }
    }

    /// <summary>
    /// Blends the whole page with the main camera's last image and the exact blend modes, also in focus mode. The page must be loaded.
    /// The result is valid until the next blend; do not release it.
    /// </summary>
    public RenderTexture BlendFinalPage()
    {
        var layer = ResCom.Get.GetMainLayerRT()!;
        if (ResCom.Get.GetLayerRT(LayerCom.Get.cameraMain) is { } focused && focused != layer) Drawing.Blit(focused, layer);
        return Run(finalPipeline, layer);
    }

    RenderTexture Run(IPipeline pipeline, Texture? cameraImage)
    {
        context.StartFrom(bomTex!);
        context.rtCamera = cameraImage;
        pipeline.Blend(context, tempPaintingMsg!.TovixLayer);
        return context.rtDstBlend;
    }
}
