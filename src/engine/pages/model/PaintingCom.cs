using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;
using static Tovix3.OpenPainting.Types;
using static Tovix3.TovixLayer2D.Types;

namespace Tovix3.Painting;

/// <summary>
/// Makes the camera view part of a 2D page, which the host describes as a tree of layers. The moving view, the view at rest and the
/// captures all blend the page in the same steps, so that they show the same picture.
/// </summary>
public sealed partial class PaintingCom : ComSingleton<PaintingCom>
{
    readonly PageImages images = new();
    readonly PipelineContext context = new();
    Routine? loading;
    Action? endLoading;   // answers the commands that have opened the page, and those that it replaces
    TovixLayer2D? originTree;   // the layers from before scaling, in the pixels of the image files

    /// <summary>The message that opened the current page, with its masks scaled to the page size; null when no page is open.</summary>
    public OpenPainting? tempPaintingMsg { get; private set; }
    /// <summary>The panel that holds the 3D image, in page pixels.</summary>
    public Rect curGridRect { get; private set; }
    /// <summary>The same panel in the pixels of the image files. Null unless the page is composited.</summary>
    public TovixLayer2D? originNode => originTree?.Nodes[context.activeIndex];
    /// <summary>True once the images of a composited page are loaded.</summary>
    public bool preLoadTexDone => context.bomTex != null;
    /// <summary>What opens the current page again, in any size. Null unless the page is composited.</summary>
    public OpenPainting? Layers => originTree == null ? null : new(tempPaintingMsg!) { TovixLayer = originTree.Clone() };
    internal bool IsLoading => loading is { Ended: false };
    /// <summary>Whether the page is shown at another size than that of its image files.</summary>
    public bool isNeedResizeTex2D => tempPaintingMsg is { } page && !page.PageSize.Equals(page.OriginSize);

    public bool IsManga => tempPaintingMsg is { Type: PaintingType.Manga };
    public bool IsNoraml => tempPaintingMsg is { Type: PaintingType.Normal };
    public bool IsInterManga => tempPaintingMsg is { Type: PaintingType.InteractManga };
    /// <summary>Whether the page is composited: it has layers, and the background of the 3D image is cut away.</summary>
    public bool IsDepthCut => tempPaintingMsg is { IsNeedBlend: true };

    protected override void Created()
    {
        On<OpenPainting>(Method.OpenPainting, OpenPainting, needsScene: true);
        On<CapturePainting>(Method.CapturePainting, CapturePainting);
        On<SetViewMode>(Method.SetViewMode, SetViewModeRecv);
        On<SetMiniView>(Method.SetMiniView, _ => ShowPage());
        SceneCom.Get.preLoadScene += _ =>
        {
            ClosePage();   // its cameras and layers go with the scene
            ReleaseViews();
            EndLoading();
            images.ClearTmpTex2Ds();
        };
        this.Listen(UIEvent.ENGINE_CHANGED, UpdateLowerImages);
        SetSkyPaintingEnbale(true);
    }

    /// <summary>Forces the scene's background and grid on or off for all cameras, regardless of the volumes.</summary>
    public static void SetSkyPaintingEnbale(bool enable) => Drawing.Volumes.Get<SkyPainting>().isOpen.Fix(enable);

    /// <summary>Switches <see cref="FrontCovertImgRenderFeature"/> on or off, regardless of the volumes.</summary>
    public static void SetFrontImgEnable(bool enable) => Drawing.Volumes.Get<FrontCovertImg>().hasFrontCovert.Fix(enable);

    void OpenPainting(OpenPainting page)
    {
        Log.Info("OpenPainting : " + page.ArchiveUUID);
        if (LayerTree.FindFault(page) is { } fault)
        {
            Log.Error($"The page cannot be opened: {fault}");
            return;
        }
        Log.Info($"Page W: {page.PageSize.Width} Page H: {page.PageSize.Height}");
        ClosePage();
        tempPaintingMsg = page;
        CameraCom.Get.SetVirtualCamera("c_1");
        LayerCom.Get.ClearQuad();
        LayerCom.Get.SetMangaBlack(IsInterManga);
        if (IsNoraml) Log.Info("插画模式");
        Log.Info($"IsNeedBlend : {page.IsNeedBlend}");
        SetFrontImgEnable(page.IsNeedBlend);
        if (page.IsNeedBlend) PreBlendStart(page);
        else
        {
            finishedSize = page.OriginSize is { Width: >= 1, Height: >= 1 } size ? size : page.PageSize;
            page.OriginSize = page.PageSize.Clone();
            curGridRect = new(0, 0, page.PageSize.Width, page.PageSize.Height);
            ReleaseViews();
        }
        ResCom.Get.CreateMainCameraRT((int)curGridRect.Size.X, (int)curGridRect.Size.Y);
        ShowPage();
        LayerCom.Get.RedrawHollowOutMask();
        // A host that follows a slider replaces a page before it has loaded. It then gets all answers when the last page is shown.
        endLoading += Request.Later(() =>
        {
            if (tempPaintingMsg != null && preLoadTexDone == IsDepthCut) ProtocalTools.SendProtocal(Method.OpenComplete);
            else Log.Warn("The page was given up before its layers were drawn");
        });
        if (!page.IsNeedBlend) EndLoading();
        else Loop.Post(() =>
        {
            // Of several pages that have arrived in this frame, only the last one is drawn.
            if (tempPaintingMsg == page) loading = Start(images.LoadAllTexDataBy2D(page, FinishLoading));
        });
    }

    void ClosePage()
    {
        loading?.Stop();
        tempPaintingMsg = null;
        originTree = null;
        curGridRect = default;
        IsFocusMode = false;
        context.Release();
        SetFrontImgEnable(false);
    }

    // Not a part of closing the page: the views show it until the next one has loaded.
    void ReleaseViews()
    {
        mainView.Release();
        miniView.Release();
    }

    /// <summary>Finds the active panel, scales the masks to the page and takes the page's textures.</summary>
    void PreBlendStart(OpenPainting page)
    {
        var root = page.TovixLayer;
        root.Visible = true;
        context.activeIndex = LayerTree.FindRenderLayerIndex(root);
        if (context.activeIndex != 0) Log.Info($"激活格子层级: {context.activeIndex}");
        else Log.Error("The page has no place for the figures: a panel above the paper needs a layer of the layerType Render");
        foreach (var node in root.Nodes.SelectMany(LayerTree.All).TakeWhile(static node => node.LayerType != LayerType.Render))
            if (node.LayerType == LayerType.Animate) LayerCom.Get.AddTest2DAnimate();

        // The first panel of a manga is plain paper, unless the 3D image is in it.
        if (IsManga && context.activeIndex > 0)
        {
            root.Nodes[0].Nodes.Clear();
            root.Nodes[0].Path = "";
        }
        originTree = root.Clone();
        var scale = page.PageSize.Width / page.OriginSize.Width;
        Log.Info(isNeedResizeTex2D ? $"压缩比例 : {scale}" : "2D图层图片不进行压缩");
        LayerTree.CompressTovixLayerNode(root, scale);
        curGridRect = ProtocalTools.MaskToRect(root.Nodes[context.activeIndex]);
        Log.Info($"格子 : {curGridRect}");

        context.Init((int)MathF.Ceiling(page.PageSize.Width), (int)MathF.Ceiling(page.PageSize.Height), images.Find);
        foreach (var view in (PageView[])[mainView, miniView])
        {
            view.CreatePAPRenderTex(context.width, context.height);
            view.Invalidate();
        }
    }

    void FinishLoading(bool isComplete)
    {
        if (isComplete) Log.Info("加载所有合图图片成功！！！");
        lowerImages = FindLowerImages();
        try { CreateBomAndTopTex(context, tempPaintingMsg!.TovixLayer); }
        finally { EndLoading(); }
        Drawing.InvalidateOverlays();     // runs the front-cover pass, although the scene has not changed
    }

    void EndLoading()
    {
        var answers = endLoading;
        endLoading = null;
        answers?.Invoke();
    }

    /// <summary>Prepares the layers of a page, so that only the camera image is missing.</summary>
    void CreateBomAndTopTex(PipelineContext page, TovixLayer2D root)
    {
        BlendBottom(page, root);
        new BlendTopPipeline().Blend(page, root);
        page.ReleaseSteps();
    }
}
