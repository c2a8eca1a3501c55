using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3.Painting;

/// <summary>
/// Queues captures and takes their pictures. A capture changes the scene, draws and restores everything within one call at the end of a
/// frame, so the window never shows those changes and no command can come in between.
/// </summary>
public sealed class Shotcut : Component
{
    const float MaxPixels = 8000 * 6000;   // with multisampling, a picture of this size takes about four gigabytes

    readonly Queue<Action> queue = [];
    Routine? worker;

    /// <summary>Runs the capture at the end of this frame, or as soon as the scene and the page have loaded.</summary>
    internal void Enqueue(Action capture)
    {
        queue.Enqueue(Request.Later(capture));
        if (worker is not { Ended: false }) worker = Start(Work());
    }

    IEnumerator<Wait> Work()
    {
        do yield return Wait.FrameEnd;
        while (ArchiveCom.Get.isLoading || PaintingCom.Get is { IsDepthCut: true, preLoadTexDone: false });
        while (queue.TryDequeue(out var capture)) Guard.Run("A capture", capture, static run => run());
        CHeap.Trim();   // An export at 4K leaves behind 600 MB.
    }

    /// <summary>Writes the picture to the request's path. A failure is reported to the user and the host, and returns false.</summary>
    internal static bool Save(CapturePainting request, Func<Pixels?> takePicture)
    {
        var error = "没有打开的场景";
        if (LayerCom.Get.layers.Alive())
            try
            {
                if (request.Path == "" || takePicture() is not { } picture || Utils.TexOutput(picture, request.Path)) return true;
                error = Request.Problem;
            }
            catch (Exception e)
            {
                Log.Error($"The picture {request.Path} could not be taken", e);
                error = e.Message;
            }
        EventManager.Tips($"图片保存失败: {Path.GetFileName(request.Path)} ({error})");
        Refuse(request, error);
        return false;
    }

    /// <summary>Sends the request back with the reason why it gives no picture.</summary>
    internal static void Refuse(CapturePainting request, string error) =>
        ProtocalTools.SendProtocal(Method.CapturePainting, new CapturePainting(request) { Error = error });

    /// <summary>Hides the handles, bones and other overlays, and leaves a closeup, until the result is disposed.</summary>
    internal static TemporaryChanges PreShoting()
    {
        var changes = Closeup.Suspend();
        changes.Set(InputCom.Get.isShowGL, false, static shown => InputCom.Get.isShowGL = shown);
        changes.Set(OptModelIkCom.Get.isRenderObject, false, OptModelIkCom.Get.SetActive);
        foreach (var highlight in SceneObject.All<PlayHighlightAnim>()) highlight.DestroyNow();
        return changes;
    }

    /// <summary>Also switches the grid and the background gradient as the request says.</summary>
    internal static TemporaryChanges PreShoting(CapturePainting request)
    {
        var changes = PreShoting();
        Ring.Get.Execute<SceneLine>(line =>
        {
            changes.Set(line.showXYZLine, request.ShowGuides, shown => line.showXYZLine = shown);
            changes.Set(line.showSk, request.ShowBgColor, shown => line.showSk = shown);
        });
        return changes;
    }

    /// <summary>Draws the camera into a temporary texture, which lives as long as <paramref name="changes"/>.</summary>
    internal static RenderTexture Draw(Camera camera, Vector2 sizePx, TemporaryChanges changes)
    {
        var width = (int)sizePx.X;
        var height = (int)sizePx.Y;
        if (Math.Min(width, height) < 1 || Math.Max(width, height) > RenderTexture.MaxSize || sizePx.X * sizePx.Y > MaxPixels)
            throw Undrawable();
        var target = RenderTexture.Take(width, height, Format.Byte, "capture");
        changes.AtEnd(target.Release);
        changes.Set(camera.Target, target, texture => camera.Target = texture);
        try { Drawing.Render(camera); }
        catch (InvalidOperationException e) { throw Undrawable(e); }
        return target;

        InvalidOperationException Undrawable(Exception? cause = null) =>
            new($"此设备无法绘制 {width} x {height} 像素的图片", cause);
    }
}
