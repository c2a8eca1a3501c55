using System.Numerics;
using Tovix.Platform;
using Tovix3.Painting;
using VuVOD;
using static Tovix3.SetScreenOrientation.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix3;

/// <summary>
/// The stack of cameras and pictures that the view is made of, built anew after every scene load. Default view: the deputy
/// camera fills the window. Camera view: the main camera's picture lies where the host wants the page.
/// </summary>
public sealed partial class LayerCom : ComSingleton<LayerCom>
{
    const float fadeSeconds = 0.2f;
    static readonly Vector4 hideColor = new(0, 0, 0, 1), showColor = new(0, 0, 0, 0);

    // What is shown now, to be shown again after a scene load.
    SetViewMode viewMode = new();
    Action? afterFade;

    /// <summary>Null until the first scene has loaded.</summary>
    public LayersComponent? layers { get; private set; }
    public Image? frontLayer { get; private set; }
    public RectNode? selectBoxRect => layers?.selectBoxRect;
    public ViewMode curViewMode => viewMode.Mode;
    /// <summary>From the window to the main camera's picture: the place is an offset, the width a scale.</summary>
    public Rect OffsetRect { get; private set; } = new(0, 0, 1, 1);

    public Camera cameraMain => layers!.mainCamera;
    public Camera cameraDeputy => layers!.deputyCamera;
    public Camera cameraUI => layers!.uiCamera;
    public Camera cameraMini => layers!.miniCamera;
    /// <summary>The one that picking, handles and gestures go by.</summary>
    public Camera mainCamera => IsViewModeCamera ? cameraMain : cameraDeputy;

    public bool IsViewModeCamera => curViewMode == ViewMode.Camera;
    public bool IsViewModeDefault => curViewMode == ViewMode.Default;

    public Vector3 GetDirByCurCamera(Vector3 point) => point - mainCamera.Transform.Position;

    /// <summary>Whether the camera shows the scene.</summary>
    public bool CheckRenderCamera(Camera camera) => layers.Alive() && camera != cameraUI;
    /// <inheritdoc cref="CheckRenderCamera"/>
    public bool CheckRenderCameraWithOutMini(Camera camera) => CheckRenderCamera(camera);
    public bool CheckDepthCutNeededCamera(Camera camera) => CheckRenderCamera(camera) && camera != cameraDeputy;

    protected override void Created()
    {
        On<LoadMangaBg>(Method.LoadMangaBg, LoadMangaBg);
        On<SetScreenOrientation>(Method.SetScreenOrientation, SetOrientation);
        On<WorldlineCtrl>(Method.WorldlineCtrl, WorldCtrl);
        On<SetViewMode>(Method.SetViewMode, SetViewModeRecv);
        On<SetMiniView>(Method.SetMiniView, SetMiniViewRecv);
        SceneCom.Get.preLoadScene += _ => Clear();
        SceneCom.Get.finLoadScene += _ => Reset();
        Screen.Changed += Resized;
    }

    protected override void Destroyed() => Screen.Changed -= Resized;

    void Clear()
    {
        if (frontLayer.Alive()) Tween.Stop(frontLayer);
        EndFade();   // who waits for its end must not wait for ever
        frontLayer = null;
    }

    void Reset()
    {
        layers = Templates.Make(LayerTemplates.Stack, null)!.Get<LayersComponent>()!;
        frontLayer = layers.blackEffLayer;
        layers.miniView.Object.Active = layers.miniView.Transform.Parent!.Object.Active = cameraMini.Object.Active = false;
        Show(viewMode);
    }

    void Resized()
    {
        if (layers.Alive() && IsViewModeDefault) ShowDeputy();
    }

    void SetViewModeRecv(SetViewMode message)
    {
        if (message is { Mode: not ViewMode.Default } and ({ MixedStartPos: null } or { MixedViewSize: null }))
            Log.Warn("SetViewMode came without the place of the view: it has no size");
        viewMode = message;
        if (!layers.Alive())
        {
            Answer();
            return;
        }
        Show(message);
        if (message.PlayAnimation) UpdateFrontBgActive(Answer);
        else Answer();

        void Answer() => Tools.ProtocalTools.SendProtocal(Method.SetViewMode, message);
    }

    void Show(SetViewMode message)
    {
        var (place, size) = (message.MixedStartPos, message.MixedViewSize);
        var rect = new Rect(place?.X ?? 0, place?.Y ?? 0, size?.Width ?? 0, size?.Height ?? 0);
        Log.Info($"SetViewMode {message.Mode} {Text(rect)}");
        SetMainCameraRT(rect);
        SetCameraShowStyle(message.Mode);
        SetOffset(rect, message.FocusMode);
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
        // No page is open that would have asked for the pictures in its own size.
        if ((cameraMain.Target == null || PaintingCom.Get.tempPaintingMsg == null) && rect.Size is { X: >= 1, Y: >= 1 }) ResCom.Get.CreateMainCameraRT((int)rect.Size.X, (int)rect.Size.Y);
        if (!PaintingCom.Get.IsDepthCut) SetMainCameraRT(cameraMain.Target);
    }

    void ShowDeputy()
    {
        cameraDeputy.Target = ResCom.Get.CreateDeputyCameraRT();
        SetMainCameraRT(cameraDeputy.Target);
        SetMainCameraRT(new Rect(Vector2.Zero, Screen.Size));
    }

    // Only the main camera's picture is moved and scaled against the window.
    void SetOffset(Rect fit, bool focus)
    {
        if (!PaintingCom.Get.IsManga) OffsetRect = new(fit.Min, new(1, fit.Size.Y));
        else if (focus || PaintingCom.Get.tempPaintingMsg?.PageSize is not { Width: > 0, Height: > 0 } page || fit.Size.X <= 0)
            OffsetRect = new(fit.Min, new(1, 0));
        else
        {
            var place = PaintingCom.Get.curGridRect.Min / new Vector2(page.Width, page.Height) * fit.Size + fit.Min;
            OffsetRect = new(place, new(page.Width / fit.Size.X, 0));
        }
        Log.Info($"{Text(fit)} ==> {Text(OffsetRect)}");
    }

    static string Text(Rect rect) => $"({rect.Min.X}, {rect.Min.Y}, {rect.Size.X}, {rect.Size.Y})";

    /// <summary>To black and back; then <paramref name="done"/> runs.</summary>
    void UpdateFrontBgActive(Action done)
    {
        var running = afterFade != null;
        afterFade += done;
        if (running || frontLayer is not { } front) return;
        front.Color = showColor;
        front.Object.Active = true;
        Tween.Run(front, fadeSeconds, t => front.Color = Vector4.Lerp(showColor, hideColor, t), done: () =>
            Tween.Run(front, fadeSeconds, t => front.Color = Vector4.Lerp(hideColor, showColor, t), done: () =>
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

    /// <summary>Runs and pauses what moves by itself; the other orders change nothing.</summary>
    static void WorldCtrl(WorldlineCtrl message)
    {
        var starts = message.Type == WorldlineCtrl.Types.CtrlType.Start;
        if (starts) Ring.Get.Execute<TovixPlayer, BodySolver>(static (_, solver) => solver.Enabled = false);
        else if (message.Type != WorldlineCtrl.Types.CtrlType.Pause) return;
        foreach (var player in SceneObject.All<Test2DAnimator>())
            if (starts) player.Resume();
            else player.Pause();
    }

    // A window has no orientation but its shape.
    static void SetOrientation(SetScreenOrientation message)
    {
        if (!Enum.IsDefined(message.OriType)) return;
        var upright = message.OriType is OrientationType.Portrait or OrientationType.PortraitUd;
        var size = Screen.Size;
        if (size.X != size.Y && upright != size.Y > size.X) Screen.Resize((int)size.Y, (int)size.X);
    }
}
