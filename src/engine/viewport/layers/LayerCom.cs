using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Painting;
using VuVOD;
using static Tovix3.SetScreenOrientation.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix3;

/// <summary>
/// The stack of cameras and images that makes up the viewport. It is rebuilt after every scene load. In the default view the deputy
/// camera fills the window; in the camera view the main camera's image is placed where the host wants the page.
/// </summary>
public sealed partial class LayerCom : ComSingleton<LayerCom>
{
    const float FadeSeconds = 0.2f;
    static readonly Vector4 hideColor = new(0, 0, 0, 1);
    static readonly Vector4 showColor = new(0, 0, 0, 0);

    // The current view mode, kept so that it can be restored after a scene load.
    SetViewMode viewMode = new();
    Action? afterFade;

    /// <summary>Null until the first scene has loaded.</summary>
    public LayersComponent? layers { get; private set; }
    public Image? frontLayer { get; private set; }
    public RectNode? selectBoxRect => layers?.selectBoxRect;
    public ViewMode curViewMode => viewMode.Mode;
    /// <summary>Maps window pixels to the main camera's pixels: the position is the offset, and the width is the scale factor.</summary>
    public Rect OffsetRect { get; private set; } = new(0, 0, 1, 1);

    public Camera cameraMain => layers!.mainCamera;
    public Camera cameraDeputy => layers!.deputyCamera;
    public Camera cameraUI => layers!.uiCamera;
    public Camera cameraMini => layers!.miniCamera;
    /// <summary>The working camera, used by picking, the gizmo and gestures.</summary>
    public Camera mainCamera => IsViewModeCamera ? cameraMain : cameraDeputy;

    public bool IsViewModeCamera => curViewMode == ViewMode.Camera;
    public bool IsViewModeDefault => curViewMode == ViewMode.Default;

    /// <summary>Where the host wants the view, in window pixels.</summary>
    Rect ViewRect => RectOf(viewMode);

    internal static Rect RectOf(SetViewMode message) => new(message.MixedStartPos?.X ?? 0, message.MixedStartPos?.Y ?? 0,
        message.MixedViewSize?.Width ?? 0, message.MixedViewSize?.Height ?? 0);

    /// <summary>Returns the panoramic projecter of the main or the deputy camera, if one has been added.</summary>
    public PanoramaProjecter? GetCameraProjecter(bool isMain) => (isMain ? cameraMain : cameraDeputy).Get<PanoramaProjecter>();

    public Vector3 GetDirByCurCamera(Vector3 point) => point - mainCamera.Transform.Position;

    /// <summary>Whether the camera renders the scene, as opposed to the user interface.</summary>
    public bool CheckRenderCamera(Camera camera) => layers.Alive() && camera != cameraUI;
    /// <inheritdoc cref="CheckRenderCamera"/>
    public bool CheckRenderCameraWithOutMini(Camera camera) => CheckRenderCamera(camera);
    public bool CheckDepthCutNeededCamera(Camera camera) => CheckRenderCamera(camera) && camera != cameraDeputy;

    protected override void Created()
    {
        On<LoadMangaBg>(Method.LoadMangaBg, LoadMangaBg, needsScene: true);
        On<SetScreenOrientation>(Method.SetScreenOrientation, SetOrientation);
        On<WorldlineCtrl>(Method.WorldlineCtrl, WorldCtrl);
        On<SetViewMode>(Method.SetViewMode, SetViewModeRecv);
        On<SetMiniView>(Method.SetMiniView, SetMiniViewRecv);
        SceneCom.Get.preLoadScene += _ => Clear();
        SceneCom.Get.finLoadScene += _ => Reset();
        Screen.Changed += Resized;
        Drawing.BeginCamera += BeginCamera;
        Drawing.EndCamera += EndCamera;
        this.Listen(UIEvent.ENGINE_CHANGED, RefreshMiniView);
    }

    protected override void Destroyed()
    {
        Screen.Changed -= Resized;
        Drawing.BeginCamera -= BeginCamera;
        Drawing.EndCamera -= EndCamera;
    }

    void Clear()
    {
        if (layers.Alive()) lastMiniFrame = (miniFrame.Anchored, miniFrame.Size);
        if (frontLayer.Alive()) Tween.Stop(frontLayer);
        EndFade();   // callbacks that wait for the fade must still run
        frontLayer = null;
    }

    void Reset()
    {
        layers = Templates.Make(LayerTemplates.Stack, null)!.Get<LayersComponent>()!;
        frontLayer = layers.blackEffLayer;
        layers.miniView.Object.Active = layers.miniView.Transform.Parent!.Object.Active = cameraMini.Object.Active = false;
        if (lastMiniFrame is var (place, size))
        {
            miniFrame.Anchored = place;
            miniFrame.Size = size;
        }
        Show(viewMode);
    }

    void Resized()
    {
        if (layers.Alive() && IsViewModeDefault) ShowDeputy();
        RedrawHollowOutMask();
    }

    void SetViewModeRecv(SetViewMode message)
    {
        if (message is { Mode: not ViewMode.Default } and ({ MixedStartPos: null } or { MixedViewSize: null }))
            Log.Warn("SetViewMode came without the place of the view: it has no size");
        if (message.Mode != curViewMode) CameraCom.Get.LeaveView();
        viewMode = message;
        if (!layers.Alive())
        {
            Answer();
            return;
        }
        Show(message);
        if (message.PlayAnimation) UpdateFrontBgActive(Request.Later(Answer));
        else Answer();

        void Answer() => Tools.ProtocalTools.SendProtocal(Method.SetViewMode, message);
    }

    void Show(SetViewMode message)
    {
        var rect = ViewRect;
        Log.Info($"SetViewMode {message.Mode} {Text(rect)}");
        SetMainCameraRT(rect);
        SetCameraShowStyle(message.Mode);
        SetOffset();
        SetDeputyLayer(false);
        if (message.Mode == ViewMode.Camera) ShowMain(rect);
        if (message.Mode == ViewMode.Default)
        {
            SetDeputyCameraActive(true);
            if (miniCameraIndex == 0) SetMainCameraActive(false);
            ShowDeputy();
        }
    }

    void ShowMain(Rect rect)
    {
        SetMainCameraActive(true);
        if (miniCameraIndex != 0) SetDeputyCameraActive(false);
        // Without an open page, nothing else creates the render targets.
        if (PaintingCom.Get.tempPaintingMsg == null && rect.Size is { X: >= 1, Y: >= 1 })
        {
            var (width, height) = ResCom.ClampViewSize((int)rect.Size.X, (int)rect.Size.Y);
            ResCom.Get.CreateMainCameraRT(width, height);
        }
        if (!PaintingCom.Get.IsDepthCut) SetMainCameraRT(cameraMain.Target);
    }

    void ShowDeputy()
    {
        cameraDeputy.Target = ResCom.Get.CreateDeputyCameraRT();
        SetMainCameraRT(cameraDeputy.Target);
        SetMainCameraRT(new Rect(Vector2.Zero, Screen.Size));
    }

    /// <summary>Recomputes <see cref="OffsetRect"/> from the view's place in the window and the open page.</summary>
    public void SetOffset()
    {
        var fit = ViewRect;
        var painting = PaintingCom.Get;
        if (painting.tempPaintingMsg?.PageSize is not { } page || fit.Size.X <= 0) OffsetRect = new(fit.Min, new(1, fit.Size.Y));
        else if (painting.IsFocusMode) OffsetRect = new(fit.Min, new(1, 0));
        else
        {
            var position = painting.curGridRect.Min / new Vector2(page.Width, page.Height) * fit.Size + fit.Min;
            OffsetRect = new(position, new(page.Width / fit.Size.X, 0));
        }
        Log.Info($"{Text(fit)} ==> {Text(OffsetRect)}");
    }

    internal static string Text(Rect rect) => $"({rect.Min.X}, {rect.Min.Y}, {rect.Size.X}, {rect.Size.Y})";

    /// <summary>Fades to black and back, then runs <paramref name="done"/>.</summary>
    void UpdateFrontBgActive(Action done)
    {
        var running = afterFade != null;
        afterFade += done;
        if (running || frontLayer is not { } front) return;
        front.Color = showColor;
        front.Object.Active = true;
        Tween.Run(front, FadeSeconds, t => front.Color = Vector4.Lerp(showColor, hideColor, t), done: () =>
            Tween.Run(front, FadeSeconds, t => front.Color = Vector4.Lerp(hideColor, showColor, t), done: () =>
            {
                front.Object.Active = false;
                EndFade();
            }));
    }

    void EndFade()
    {
        var done = afterFade;
        afterFade = null;
        done?.Invoke();
    }

    /// <summary>Starts or pauses the animations. Other control types are ignored.</summary>
    static void WorldCtrl(WorldlineCtrl message)
    {
        var starts = message.Type == WorldlineCtrl.Types.CtrlType.Start;
        if (!starts && message.Type != WorldlineCtrl.Types.CtrlType.Pause) return;
        foreach (var player in SceneObject.All<TovixPlayer>(hidden: true))
            if (starts) player.Play();
            else player.Pause();
        foreach (var player in SceneObject.All<Test2DAnimator>(hidden: true))
            if (starts) player.Resume();
            else player.Pause();
    }

    // A desktop window has no orientation, so its width and height are swapped instead.
    static void SetOrientation(SetScreenOrientation message)
    {
        var isPortrait = message.OriType is OrientationType.Portrait or OrientationType.PortraitUd;
        Screen.Turn(isPortrait);
    }
}
