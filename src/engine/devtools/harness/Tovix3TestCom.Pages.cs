using RuruzAdi;
using Tovix.Platform;
using Tovix3.Painting;
using static Tovix3.OpenPainting.Types;

namespace Tovix3;

// Page placement: centred in the window, as large as fits into a box that leaves room for the menus.
public sealed partial class Tovix3TestCom
{
    float pageScale = 0.8f;
    OpenPainting? shownSample;

    /// <summary>The request that the next test page is opened with.</summary>
    public static OpenPainting? rstOpenPaintingMsg { get; private set; }

    /// <summary>The size that was chosen for the latest new page, or null. The page itself is fitted to the window.</summary>
    public static (int Width, int Height)? ChosenPageSizePx { get; private set; }

    static bool IsPortrait => Screen.Size.Y > Screen.Size.X;

    /// <summary>The window rectangle of the open page, or of its current panel in focus mode. Empty if no page is open.</summary>
    public Rect ResizePagesize()
    {
        var painting = PaintingCom.Get;
        if (painting.tempPaintingMsg is not { } page) return default;
        return forcusMode ? Fit((int)painting.curGridRect.Size.X, (int)painting.curGridRect.Size.Y)
            : Fit((int)(page.OriginSize?.Width ?? 0), (int)(page.OriginSize?.Height ?? 0));
    }

    /// <summary>Fits an empty sample page into the turned or resized window. The host reopens all other pages.</summary>
    public void AfterWaitForOrientation()
    {
        if (PaintingCom.Get.tempPaintingMsg is { IsNeedBlend: false } page && page == shownSample && LayerCom.Get.IsViewModeCamera)
            SendViewMode(SetViewMode.Types.ViewMode.Camera, ResizePagesize(), forcusMode);
    }

    /// <summary>Always empty: focus mode has no box of its own, and <see cref="ResizePagesize"/> fits its panel like a page.</summary>
    public static Rect ResizePagesizeFocus() => default;

    public static Rect ResizePagesizeLandscape(int w, int h)
    {
        Log.Info($"Resize Landscape: {w} {h}");
        return Fit(w, h, new(0.91f, 0.82f));
    }

    public static Rect ResizePagesizePortrait(int w, int h)
    {
        Log.Info($"Resize Portrait: {w} {h} Screen[{Screen.Size.X}, {Screen.Size.Y}]");
        return Fit(w, h, new(0.82f, 0.84f));
    }

    public static Rect Fit(int w, int h) => IsPortrait ? ResizePagesizePortrait(w, h) : ResizePagesizeLandscape(w, h);

    static Rect Fit(int w, int h, System.Numerics.Vector2 screenFraction)
    {
        if (w <= 0 || h <= 0) return default;
        var box = Screen.Size * screenFraction;
        var aspect = (float)w / h;
        var size = aspect > box.X / box.Y ? box with { Y = box.X / aspect } : box with { X = aspect * box.Y };
        var place = new Rect((Screen.Size - size) / 2, size);
        Log.Info($"{place}");
        return place;
    }

    /// <summary>Starts again with an empty scene, without asking and without choosing a page size.</summary>
    public static void OnRestart()
    {
        TopMenuRestartInfo.CloseRows();
        TopMenuRestartInfo.ResetScene();
    }

    /// <summary>Makes the next test page an empty one with this aspect ratio.</summary>
    public static void SetOpenPaintingMsgByRestart(int w, int h)
    {
        ChosenPageSizePx = (w, h);
        var size = Fit(w, h).Size;
        rstOpenPaintingMsg = new()
        {
            TovixLayer = new(),
            PageSize = new() { Width = size.X, Height = size.Y },
            OriginSize = new() { Width = size.X, Height = size.Y },
        };
    }

    /// <summary>Opens the built-in layer tree as a 16:9 page that takes four fifths of the window's width.</summary>
    public void SendOpenPainting()
    {
        pageScale = 1;
        Log.Info("存档1");
        var width = 0.8f * Screen.Size.X;
        var height = width * 9 / 16;
        Native.NativeBridge.Send(Method.OpenPainting, new OpenPainting
        {
            TovixLayer = BuiltInTree(),
            PageSize = new() { Width = width * pageScale, Height = height * pageScale },
            OriginSize = new() { Width = width, Height = height },
            IsPlaying = true,
        });
    }

    /// <summary>Opens the built-in layer tree as a tall page on green paper.</summary>
    public static void SendOpenPainting2()
    {
        Log.Info("存档2");
        var tree = BuiltInTree();
        foreach (var child in tree.Nodes.Take(3)) Log.Info(child.Nodes.Count.ToString());
        tree.Nodes[0].BgColor = new() { G = 255, A = 255 };
        tree.Nodes[1].BgColor = tree.Nodes[2].BgColor = null;
        Native.NativeBridge.Send(Method.OpenPainting, new OpenPainting
        {
            TovixLayer = tree,
            PageSize = new() { Width = 1080, Height = 2029 },
        });
    }

    internal static TovixLayer2D BuiltInTree() => TovixLayer2D.Parser.ParseFrom(Resources.Load<byte[]>("OUTPUT"));

    /// <summary>Scales the masks of a layer tree to the test page, in place, and logs each layer.</summary>
    public void DecodeTovixLayerNode(TovixLayer2D nd)
    {
        for (var i = 0; i < nd.Mask.Count; i++) nd.Mask[i] *= pageScale;
        var color = nd.BgColor == null ? "" : $"Color : {nd.BgColor}";
        Log.Info($"Path : {nd.Path} {color} Mask : {string.Concat(nd.Mask.Select(static value => $" {value}"))} V : {nd.Visible}");
        foreach (var child in nd.Nodes) DecodeTovixLayerNode(child);
    }

    /// <summary>
    /// Opens the pending empty page. If there is none, opens the sample page that has this key and the chosen type, or else an empty one in
    /// the shape of the window.
    /// </summary>
    public void SendOpenPainting3(string k)
    {
        Log.Info("存档3");
        Log.Info($"PaintingType : {paintingType} name : {k}");
        rstOpenPaintingMsg ??= SamplePage(paintingType, k);
        if (rstOpenPaintingMsg == null) SetOpenPaintingMsgByRestart((int)Screen.Size.X, (int)Screen.Size.Y);
        Native.NativeBridge.Send(Method.OpenPainting, rstOpenPaintingMsg!);
        rstOpenPaintingMsg = null;
    }

    /// <summary>Opens a sample page and looks at it through the first shot camera.</summary>
    public IEnumerator<Wait> ShowSamplePage(PaintingType type, string key)
    {
        Set2DTestFile(type, key);
        rstOpenPaintingMsg = null;   // that of a restart would be opened instead
        return ShowTestPage();
    }

    /// <summary>Does the same with the pending empty page, or else with the sample page that was chosen last.</summary>
    public IEnumerator<Wait> ShowTestPage()
    {
        SendOpenPainting3(fileKey);
        var previous = PaintingCom.Get.tempPaintingMsg;
        while (PaintingCom.Get.tempPaintingMsg == previous) yield return Wait.Frame;   // the view is fitted to the open page
        shownSample = PaintingCom.Get.tempPaintingMsg;
        LookThroughShotCamera();
    }

    internal static void LookThroughShotCamera()
    {
        EventManager.Post(MODEL_EVENT.UPDATE_VIEWMODE, SetViewMode.Types.ViewMode.Camera);
        Native.NativeBridge.Send(Method.SetCamera, new SetCamera { Id = "c_1" });
    }

    OpenPainting? SamplePage(PaintingType type, string key)
    {
        // A copy, because the paths become absolute. The upper right corner of the paper gives the size of the pictures.
        if (Trees(type).GetValueOrDefault(key)?.Clone() is not { Nodes: [{ Mask: [_, _, _, _, var width, var height, ..] }, ..] } tree)
            return null;
        foreach (var layer in LayerTree.All(tree).Where(static layer => layer.Path != ""))
            layer.Path = Path.Combine(PathTools.GetStreamAsset($"{Layers}{type}/{key}"), layer.Path);
        var fitted = Fit((int)width, (int)height).Size;
        return new()
        {
            Type = type,
            TovixLayer = tree,
            IsNeedBlend = tree.Nodes.Count > 1,
            OriginSize = new() { Width = width, Height = height },
            PageSize = new() { Width = MathF.Round(fitted.X), Height = MathF.Round(fitted.Y) },
        };
    }
}
