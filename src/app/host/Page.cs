using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Painting;
using static Tovix3.Native.NativeBridge;
using static Tovix3.SetViewMode.Types;

namespace Tovix.App;

/// <summary>The project's page. The engine draws it at the size at which it fits the window; only an export has the full size.</summary>
sealed class Page
{
    Vector2 windowPx;

    /// <summary>In pixels of an exported picture; null if the project has no page.</summary>
    public Size? Size { get; private set; }

    /// <summary>That of the page or, without one, twice the size of the view.</summary>
    public Size ExportSize => LayerCom.Get.IsViewModeCamera && PaintingCom.Get.tempPaintingMsg is { IsNeedBlend: true } page
        ? page.OriginSize
        : Size ?? new() { Width = 2 * ViewSize.Width, Height = 2 * ViewSize.Height };

    /// <summary>The size of the view, which has to be given to capture a page with layers; null for any other view.</summary>
    public static Size? SnapshotSize => PaintingCom.Get is { IsDepthCut: true, tempPaintingMsg: not null } ? ViewSize : null;

    static Size ViewSize => (LayerCom.Get.IsViewModeCamera ? PaintingCom.Get.tempPaintingMsg?.PageSize : null)
        ?? new() { Width = Screen.Size.X, Height = Screen.Size.Y };

    /// <summary>The shot camera that the view looks through; empty in the free view.</summary>
    public static string ShotCamera => LayerCom.Get.IsViewModeCamera ? CameraCom.Get.curVCameraId : "";

    /// <summary>What a scene file stores, so that <see cref="Open"/> can show its page again.</summary>
    public ProjectSettings Settings => new() { PageSize = Size, Camera = ShotCamera, Painting = PaintingCom.Get.Layers };

    /// <summary>
    /// Opens the page with its layers, or else an empty one of its size, if any. Then looks through the shot camera, if any.
    /// </summary>
    public void Open(ProjectSettings settings)
    {
        Size = settings.PageSize is { Width: >= 1, Height: >= 1 } size ? size : null;
        windowPx = Screen.Size;
        var layers = settings.Painting;
        var place = new Rect(Vector2.Zero, Screen.Size);
        if ((layers?.OriginSize ?? Size) is { } fullSize)
        {
            var fitted = Tovix3TestCom.Fit((int)fullSize.Width, (int)fullSize.Height);
            place = new(Vector2.Round(fitted.Min), Vector2.Max(Vector2.Round(fitted.Size), Vector2.One));
        }
        var viewSize = new Size { Width = place.Size.X, Height = place.Size.Y };
        if (layers != null) Send(Method.OpenPainting, new OpenPainting(layers) { PageSize = viewSize });
        else if (Size != null) Send(Method.OpenPainting, new OpenPainting { PageSize = viewSize, OriginSize = Size, TovixLayer = new() });
        Tovix3TestCom.SendViewMode(settings.Camera == "" ? ViewMode.Default : ViewMode.Camera, place);
        Send(Method.SetCamera, new SetCamera { Id = settings.Camera == "" ? "c_0" : settings.Camera });
    }

    /// <summary>Opens the page that a loaded file stores. Without one, the view must not keep the shape of the last page.</summary>
    public void OnSceneReplaced(ProjectSettings? stored)
    {
        if (stored != null || Size != null || LayerCom.Get.IsViewModeCamera) Open(stored ?? new());
        if (stored?.Painting?.TovixLayer is { } page && LayerTree.All(page).FirstOrDefault(IsLost) is { } layer)
            EventManager.Tips($"图层文件 {layer.Path} 已无法读取");
    }

    static bool IsLost(TovixLayer2D layer) => layer.Path != "" && !File.Exists(layer.Path);

    /// <summary>Fits the page into a resized window. It is drawn anew, because stretching would blur its lines.</summary>
    public void Update()
    {
        if (Screen.Size == windowPx) return;
        windowPx = Screen.Size;
        if (Settings is { PageSize: not null } or { Painting: not null }) Open(Settings);
    }
}
