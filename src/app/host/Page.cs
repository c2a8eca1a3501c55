using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Painting;
using static Tovix3.Command.Types;
using static Tovix3.Native.NativeBridge;
using static Tovix3.SetViewMode.Types;

namespace Tovix.App;

/// <summary>The project's page. The engine draws it at the size at which it fits the window; only an export has the full size.</summary>
sealed class Page
{
    Vector2 windowPx;

    /// <summary>In pixels of an exported picture; null if the project has no page.</summary>
    public Size? Size { get; private set; }

    /// <summary>That of the page or, without one, twice the size of the window.</summary>
    public Size ExportSize
    {
        get
        {
            var shown = LayerCom.Get.IsViewModeCamera ? PaintingCom.Get.tempPaintingMsg : null;
            if (shown is { IsNeedBlend: true }) return shown.OriginSize;
            var view = shown?.PageSize ?? new() { Width = Screen.Size.X, Height = Screen.Size.Y };
            return Size ?? new() { Width = 2 * view.Width, Height = 2 * view.Height };
        }
    }

    /// <summary>The size of the view, which has to be given to capture a page with layers; null for any other view.</summary>
    public static Size? SnapshotSize
    {
        get
        {
            if (PaintingCom.Get is not { IsDepthCut: true, tempPaintingMsg: { } page }) return null;
            return LayerCom.Get.IsViewModeCamera ? page.PageSize : new() { Width = Screen.Size.X, Height = Screen.Size.Y };
        }
    }

    /// <summary>The shot camera that the view looks through; empty in the free view.</summary>
    public static string ShotCamera => LayerCom.Get.IsViewModeCamera ? CameraCom.Get.curVCameraId : "";

    /// <summary>
    /// Opens the page with these layers, or else an empty one of that size, if any. Then looks through that shot camera, if any.
    /// </summary>
    public void Open(Size? size, string shotCamera, OpenPainting? layers = null)
    {
        Size = size is { Width: >= 1, Height: >= 1 } ? size : null;
        windowPx = Screen.Size;
        var place = new Rect(Vector2.Zero, Screen.Size);
        if ((layers?.OriginSize ?? Size) is { } fullSize)
        {
            var fitted = Tovix3TestCom.Fit((int)fullSize.Width, (int)fullSize.Height);
            place = new(Vector2.Round(fitted.Min), Vector2.Max(Vector2.Round(fitted.Size), Vector2.One));
        }
        var viewSize = new Size { Width = place.Size.X, Height = place.Size.Y };
        if (layers != null) Send(Method.OpenPainting, new OpenPainting(layers) { PageSize = viewSize });
        else if (Size != null) Send(Method.OpenPainting, new OpenPainting { PageSize = viewSize, OriginSize = Size, TovixLayer = new() });
        Send(Method.SetViewMode, new SetViewMode
        {
            Mode = shotCamera == "" ? ViewMode.Default : ViewMode.Camera,
            MixedStartPos = new() { X = place.Min.X, Y = place.Min.Y },
            MixedViewSize = viewSize,
        });
        Send(Method.SetCamera, new SetCamera { Id = shotCamera == "" ? "c_0" : shotCamera });
    }

    /// <summary>Call when the scene was replaced. The engine has closed its page then, but the view still has its shape.</summary>
    public void Close()
    {
        if (Size != null) Open(size: null, shotCamera: "");
    }

    /// <summary>Fits the page into a resized window. It is drawn anew, because stretching would blur its lines.</summary>
    public void Update()
    {
        if (Screen.Size == windowPx) return;
        windowPx = Screen.Size;
        var layers = PaintingCom.Get.Layers;
        if (Size != null || layers != null) Open(Size, ShotCamera, layers);
    }
}
