using System.Numerics;
using Tovix.Platform;
using Tovix3;
using static Tovix3.OpenPainting.Types;
using static Tovix3.SetViewMode.Types;

namespace Tovix.Tests;

/// <summary>The base class for tests that open a page and look at it in the window, where it lies at the lower left corner.</summary>
public abstract class PageTest : SceneFileTest
{
    protected static readonly Vector2 PageSize = new(120, 160);
    protected static readonly Rect PanelRect = new(20, 30, 80, 100);

    protected static new void Run(Action test) => EngineTest.Run(() =>
    {
        Quality.Fixed = Quality.Still;
        try { test(); }
        finally
        {
            Send(Method.SetMiniView, new SetMiniView { Oper = SetMiniView.Types.OperType.Close });
            SetView(ViewMode.Default, Screen.Size);
        }
    });

    protected static void SetView(ViewMode mode, Vector2 size, bool focus = false) => Ask(Method.SetViewMode, new SetViewMode
    {
        Mode = mode,
        FocusMode = focus,
        MixedStartPos = new(),
        MixedViewSize = new() { Width = size.X, Height = size.Y },
    });

    /// <param name="fileScale">The size of the image files relative to the page.</param>
    protected static OpenPainting Composited(TovixLayer2D root, PaintingType type = PaintingType.Manga, float fileScale = 1) => new()
    {
        Type = type,
        IsNeedBlend = true,
        PageSize = new() { Width = PageSize.X, Height = PageSize.Y },
        OriginSize = new() { Width = fileScale * PageSize.X, Height = fileScale * PageSize.Y },
        TovixLayer = root,
    };

    protected static void Show(OpenPainting page)
    {
        Received.Clear();
        Send(Method.OpenPainting, page);
        WaitFor(Method.OpenComplete);
        SetView(ViewMode.Camera, PageSize);
        LayerCom.Get.layers!.axisCube.Object.Active = false;   // it would cover the page in this small window
    }

    /// <summary>Writes a layer file that is transparent but for one rectangle.</summary>
    protected static string WritePatch(Rect area, Vector4 color, float fileScale = 1)
    {
        var path = PictureChecks.NewPath();
        System.IO.File.WriteAllBytes(path, PageBuilder.Patch(PageSize * fileScale, area, color).ToPng());
        return path;
    }
}
