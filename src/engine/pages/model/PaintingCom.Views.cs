using Tovix.Platform;
using static Tovix3.SetViewMode.Types;

namespace Tovix3.Painting;

// What the main view and the mini view show of the page: view modes, focus and the live blend.
public sealed partial class PaintingCom
{
    static readonly BlendFinPagePipeline pagePipeline = new();
    static readonly BlendDynamicPipeline panelPipeline = new();
    static readonly BlendFocusPipeline focusPipeline = new();

    readonly PageView mainView = new("MainView");
    readonly PageView miniView = new("MiniView");

    public ViewMode curViewMode { get; private set; }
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
        if (tempPaintingMsg == null || !stack.layers.Alive()) return;
        // An illustration is shown by the camera mode only; the others show its 3D image alone.
        var showsPage = IsCameraMode || IsManga || !IsDepthCut;
        if (!IsDefaultMode) stack.SetMainCameraRT(showsPage ? LiveTexture(mainView, stack.cameraMain) : stack.cameraMain.Target);
        stack.SetOffset();
        if (!IsCameraModeMini) return;
        stack.SetMiniCameraRT(LiveTexture(miniView, stack.cameraMini));
        stack.ResizeMiniView();
    }

    RenderTexture? LiveTexture(PageView view, Camera camera) => view.Output(IsFocusMode) ?? camera.Target;

    /// <summary>Updates the view of the main or mini camera with that camera's new image. The page must be loaded.</summary>
    public void BlendPageAfterPost(Camera camera)
    {
        if (camera == LayerCom.Get.cameraMain) BlendPageMainCamera();
        else if (IsCameraModeMini && !MiniRepeatsMain) BlendPageCamera(camera, miniView);
    }

    void BlendPageMainCamera()
    {
        if (!IsCameraMode) return;
        BlendPageCamera(LayerCom.Get.cameraMain, mainView);
        if (MiniRepeatsMain) Drawing.Blit(mainView.Output(IsFocusMode)!, miniView.Output(IsFocusMode)!);
    }

    void BlendPageCamera(Camera camera, PageView view)
    {
        var image = camera.Target!;
        context.rtCamera = image;
        context.CameraChange = view.ChangeOf(image);
        context.rtTemp = view.Output(IsFocusMode);
        IPipeline pipeline = IsFocusMode ? focusPipeline : view.HoldsLivePage ? panelPipeline : pagePipeline;
        pipeline.Blend(context, tempPaintingMsg!.TovixLayer);
        // The other layers cannot make it transparent.
        context.rtTemp!.IsOpaque = tempPaintingMsg.TovixLayer.Nodes[0] is { Visible: true, BgColor.A: 255 };
        if (!IsFocusMode) view.MarkLive(image);
    }
}
