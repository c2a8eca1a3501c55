using System.Numerics;
using Tovix.Platform;
using Tovix3.Painting;
using static Tovix3.SetViewMode.Types;

namespace Tovix3;

// Operations that painting and capturing use to fill the layer stack.
public sealed partial class LayerCom
{
    (int Width, int Height, float Opacity) shownMask;

    /// <summary>Sets the texture that the current view shows.</summary>
    public void SetMainCameraRT(Texture? texture) => Show(layers!.curView, texture);
    public void SetMiniCameraRT(Texture? texture) => Show(layers!.miniView, texture);

    static void Show(BlendViewComponent view, Texture? texture)
    {
        view.mainCameraLayer.Texture = texture;
        view.mainCameraLayer.Color = new(1, 1, 1, texture == null ? 0 : 1);
    }

    /// <summary>Places the current view, in window pixels.</summary>
    public void SetMainCameraRT(Rect place)
    {
        var node = layers!.curView.Node;
        node.Anchored = place.Min;
        node.Size = place.Size;
    }

    public void SetCameraShowStyle(ViewMode mode) => layers!.mainCameraBg.Enabled = mode is ViewMode.Camera or ViewMode.Manga;
    public void SetMainCameraActive(bool active) => cameraMain.Object.Active = active;
    public void SetDeputyCameraActive(bool active) => cameraDeputy.Object.Active = active;
    public void SetDeputyLayer(bool shown) => layers!.deputyLayer.Object.Active = shown;
    public void SetMangaPanel(bool shown) => layers!.mangaPanel.Object.Active = shown;
    public void SetMangaBlack(bool shown) => layers!.mangaBlack.Object.Active = shown;

    /// <summary>Makes the background transparent and hides the fade layer, for captures of the view.</summary>
    public void SetCameraBGClear(bool clear)
    {
        var background = layers!.mainCameraBg;
        background.Color = background.Color with { W = clear ? 0 : 1 };
        frontLayer!.Object.Active = !clear;
    }

    /// <summary>Adds a 2D item above or below the camera's image, keeping its local position.</summary>
    public void AddToLayer(Transform item, bool isTop) =>
        item.SetParent(isTop ? layers!.curView.layerTop : layers!.curView.layerBom, keepWorld: false);

    /// <summary>Removes the 2D items of a page. Those that are nodes belong to the scene and stay.</summary>
    public void ClearQuad()
    {
        DestroyItems(layers!.curView.layerTop);
        DestroyItems(layers.curView.layerBom);
    }

    static void DestroyItems(Transform parent)
    {
        foreach (var child in parent.Children.ToArray())
            if (child.Get<ArchiveBase>() == null) child.Object.Destroy();
    }

    /// <summary>Adds the sample animation above the camera's image.</summary>
    public void AddTest2DAnimate() => Templates.Make(LayerTemplates.Animation, layers!.curView.layerTop);

    public void SetViewSafeBoxState(int state) => layers!.curView.gridLayer.SetShowState(state);

    /// <summary>
    /// The window of a mask, in pixels. A size so small that it can only be an aspect ratio, such as 16 by 9, gives the largest such window
    /// that the view allows.
    /// </summary>
    public Vector2 MaskWindow(int width, int height)
    {
        const int MaxRatioTerm = 32;
        var window = new Vector2(width, height);
        if (width is <= 0 or > MaxRatioTerm || height is <= 0 or > MaxRatioTerm) return window;
        var page = IsViewModeDefault ? null : PaintingCom.Get.tempPaintingMsg?.PageSize;
        var view = page == null ? Screen.Size : new(page.Width, page.Height);
        return Vector2.Round(window * Math.Min(view.X / width, view.Y / height));
    }

    /// <summary>Darkens everything outside a centred <see cref="MaskWindow"/>. <paramref name="opacity"/> ranges from 0 to 100.</summary>
    public void SetHollowOutMask(int width, int height, float opacity)
    {
        shownMask = (width, height, opacity);
        var window = MaskWindow(width, height);
        var image = layers!.hollowOutImage;
        image.Texture = PaintingCom.Get.CreateHollowOutImage((int)window.X, (int)window.Y, IsViewModeDefault, opacity / 100);
        image.Object.Active = true;
    }

    /// <summary>The mask is stretched over the view, so its window would lose its shape when the view or the page is resized.</summary>
    public void RedrawHollowOutMask()
    {
        if (layers.Alive() && layers.hollowOutImage.Object.Active) SetHollowOutMask(shownMask.Width, shownMask.Height, shownMask.Opacity);
    }

    public void CloseHollowOutMask() => layers!.hollowOutImage.Object.Active = false;

    /// <summary>Shows the pages next to the open one. The first half of the paths go above it, nearest first, and the rest below.</summary>
    void LoadMangaBg(LoadMangaBg message)
    {
        if (!layers.Alive()) return;
        DestroyItems(layers.mangaPanel);
        if (PaintingCom.Get.tempPaintingMsg is not { } painting || message.Offset is not { } offset)
        {
            Log.Warn("LoadMangaBg needs an open page and an offset: no pages are shown");
            return;
        }
        var count = message.Paths.Count / 2;
        var step = offset.Z + (painting.PageSize?.Height ?? 0);
        var lowest = offset.Y - (int)Screen.Size.Y / 2;
        for (var i = 0; i < 2 * count; i++)
        {
            var pagesUp = i < count ? i + 1 : count - i - 1;
            if (ResCom.Get.RefreshTex2D(message.Paths[i]) is { } page) AddPage(page, new(offset.X, lowest + step * pagesUp));
        }
        Tools.ProtocalTools.SendProtocal(Method.LoadMangaBg);
    }

    void AddPage(Texture page, Vector2 place)
    {
        var node = Templates.Make(LayerTemplates.Page, layers!.mangaPanel)!;
        var image = node.Get<Image>()!;
        image.Texture = page;
        image.NativeSize();
        node.Anchored = place;
    }
}
