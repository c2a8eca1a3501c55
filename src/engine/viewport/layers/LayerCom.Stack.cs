using System.Numerics;
using Tovix.Platform;
using Tovix3.Painting;
using static Tovix3.SetViewMode.Types;

namespace Tovix3;

// What painting and captures lay into the stack.
public sealed partial class LayerCom
{
    /// <summary>The current view shows that picture.</summary>
    public void SetMainCameraRT(Texture? picture) => Show(layers!.curView, picture);
    public void SetMiniCameraRT(Texture? picture) => Show(layers!.miniView, picture);

    static void Show(BlendViewComponent view, Texture? picture)
    {
        view.mainCameraLayer.Texture = picture;
        view.mainCameraLayer.Color = new(1, 1, 1, picture == null ? 0 : 1);
    }

    /// <summary>The current view stands there, in pixels of the window.</summary>
    public void SetMainCameraRT(Rect place)
    {
        var node = layers!.curView.Node;
        (node.Anchored, node.Size) = (place.Min, place.Size);
    }

    public void SetDisplayLayer(bool top, bool bom, bool main)
    {
        var view = layers!.curView;
        view.topCameraLayer.Object.Active = top;
        view.bomCameraLayer.Object.Active = bom;
        view.mainCameraLayer.Object.Active = main;
    }

    public void SetCameraShowStyle(ViewMode mode) => layers!.mainCameraBg.Enabled = mode is ViewMode.Camera or ViewMode.Manga;
    public void SetMainCameraActive(bool active) => cameraMain.Object.Active = active;
    public void SetDeputyCameraActive(bool active) => cameraDeputy.Object.Active = active;
    public void SetDeputyLayer(bool shown) => layers!.deputyLayer.Object.Active = shown;
    public void SetMangaPanel(bool shown) => layers!.mangaPanel.Object.Active = shown;
    public void SetMangaBlack(bool shown) => layers!.mangaBlack.Object.Active = shown;

    /// <summary>For captures of the view: nothing behind the camera's picture and nothing over it.</summary>
    public void SetCameraBGClear(bool clear)
    {
        var back = layers!.mainCameraBg;
        back.Color = back.Color with { W = clear ? 0 : 1 };
        frontLayer!.Object.Active = !clear;
    }

    /// <summary>Over or under the camera's picture, at the place that the item has in its parent.</summary>
    public void AddToLayer(Transform item, bool isTop) =>
        item.SetParent(isTop ? layers!.curView.layerTop : layers!.curView.layerBom, keepWorld: false);

    public void ClearQuad()
    {
        DestroyChildren(layers!.curView.layerTop);
        DestroyChildren(layers.curView.layerBom);
    }

    static void DestroyChildren(Transform parent)
    {
        foreach (var child in parent.Children.ToArray()) child.Object.Destroy();
    }

    /// <summary>A painted layer over or under the pictures of both views.</summary>
    public void CreateTovixPlayer(Texture picture, bool isTop) => AddToBoth(isTop, image => image.Texture = picture);

    /// <inheritdoc cref="CreateTovixPlayer"/>
    public void CreateTovixPlayerBG(Vector4 color, bool isTop) => AddToBoth(isTop, image => image.Color = color);

    /// <summary>In place of an animated layer.</summary>
    public void AddTest2DAnimate() => Templates.Make(LayerTemplates.Animation, layers!.curView.layerTop);

    void AddToBoth(bool isTop, Action<Image> set)
    {
        foreach (var view in (ReadOnlySpan<BlendViewComponent>)[layers!.curView, layers.miniView])
            set(Templates.Make(LayerTemplates.Picture, (isTop ? view.topCameraLayer : view.bomCameraLayer).Node)!.Get<Image>()!);
    }

    public void SetViewSafeBoxState(int state) => layers!.curView.gridLayer.SetShowState(state);

    /// <summary>Darkens all but a window of that size in the middle of the frame. <paramref name="opacity"/>: 0 to 100.</summary>
    public void SetHollowOutMask(int width, int height, float opacity)
    {
        var image = layers!.hollowOutImage;
        image.Texture = PaintingCom.Get.CreateHollowOutImage(width, height, IsViewModeDefault, opacity / 100);
        image.Object.Active = true;
    }

    public void CloseHollowOutMask() => layers!.hollowOutImage.Object.Active = false;

    /// <summary>The pages around the open one: the first half of the paths upward, nearest first, the rest downward.</summary>
    void LoadMangaBg(LoadMangaBg message)
    {
        if (!layers.Alive()) return;
        DestroyChildren(layers.mangaPanel);
        if (PaintingCom.Get.tempPaintingMsg is not { } painting || message.Offset is not { } offset) return;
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
