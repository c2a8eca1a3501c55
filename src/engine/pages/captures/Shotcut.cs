using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using VuVOD;

namespace Tovix3.Painting;

/// <summary>
/// Queues captures, takes their pictures and writes their files. A capture changes the scene, draws and restores everything within one call
/// at the end of a frame, so the window never shows those changes and no command can come in between. The view goes on while the file is
/// written.
/// </summary>
public sealed class Shotcut : Component
{
    const string Tip = "tip";   // among the data of an exception: what users are told instead of its message
    const float MaxPixels = 8000 * 6000;   // with effects, a picture of this size takes two gigabytes

    readonly Queue<Action> queue = [];
    Routine? worker;
    TaskCompletionSource? taken;
    (Task File, Action Answer)? writing;

    static bool CanTake =>
        !ArchiveCom.Get.isLoading && !PaintingCom.Get.IsLoading && !OperStackCom.Get.IsExpecting && !FoldingClothes.IsAnySettling;

    /// <summary>Raised before the pictures of a frame are taken, which can last for seconds.</summary>
    public event Action? Taking;

    /// <summary>Whether a picture has been asked for and is not taken yet. What changes now would be in it.</summary>
    public bool IsWaiting => queue.Count > 0;

    /// <summary>Runs the capture at the end of this frame, or as soon as the page, the scene and what was asked for have loaded.</summary>
    internal void Enqueue(Action capture)
    {
        queue.Enqueue(Request.Later(capture));
        if (worker is not { Ended: false }) worker = Start(Work());
    }

    /// <summary>Completed once the pictures that have been asked for are taken. Their files may still be written then.</summary>
    public Task WaitUntilTaken() => (taken ??= new()).Task;

    IEnumerator<Wait> Work()
    {
        while (queue.Count > 0 || writing != null)
        {
            yield return Wait.FrameEnd;
            // Frames without a window take no time, so a script that counts them would wait in vain.
            if (Window.Offscreen || writing is { File.IsCompleted: true }) FinishWriting();
            if (queue.Count > 0 && CanTake) TakePictures();
        }
    }

    void TakePictures()
    {
        Guard.Raise(Taking);
        while (queue.TryDequeue(out var capture)) Guard.Run("A capture", capture, static run => run());
        CHeap.Trim();   // An export at 4K leaves behind 600 MB.
        var waiting = taken;
        taken = null;
        waiting?.SetResult();
    }

    /// <summary>
    /// Takes the picture now and writes it to the request's path on another thread. The user is told of a failure.
    /// </summary>
    /// <param name="done">Called on the frame thread once the file is complete, with null, or with the reason why there is none.</param>
    internal void Save(CapturePainting request, Func<Pixels> takePicture, Action<string?> done)
    {
        FinishWriting();   // Both pictures could go to the same file, and would need twice the memory.
        if (!LayerCom.Get.layers.Alive())
        {
            Fail(request, "no scene is open; LoadTovixScene opens one", done, tip: "没有打开的场景，请先打开或新建");
            return;
        }
        if (request.Path == "")
        {
            done(null);
            return;
        }
        try { Write(takePicture(), request, done); }
        catch (Exception e)
        {
            Log.Error($"The picture {request.Path} could not be taken", e);
            Fail(request, e.Message, done, (string?)e.Data[Tip]);
        }
    }

    void Write(Pixels picture, CapturePainting request, Action<string?> done)
    {
        var file = Task.Run(() => Files.Store(request.Path, picture.ToPng(), createFolder: false));
        writing = (file, Request.Later(() =>
        {
            if (file.Exception?.InnerException is not { } e)
            {
                done(null);
                return;
            }
            var reason = $"{request.Path} could not be written: {e.Message}";
            Log.Error(reason);
            Fail(request, reason, done);
        }));
    }

    /// <summary>Like <see cref="Save"/>, but returns when the file is complete, or the reason why there is none.</summary>
    internal string? SaveNow(CapturePainting request, Func<Pixels> takePicture)
    {
        string? error = null;
        Save(request, takePicture, done: reason => error = reason);
        FinishWriting();
        return error;
    }

    /// <summary>Waits for the file that is being written, if any, and answers its request. The program must not end before.</summary>
    public void FinishWriting()
    {
        if (writing is not var (file, answer)) return;
        writing = null;
        Task.WaitAny(file);   // unlike Wait, it does not throw if the file could not be written
        answer();
    }

    static void Fail(CapturePainting request, string reason, Action<string?> done, string? tip = null)
    {
        EventManager.Tips($"图片保存失败: {Path.GetFileName(request.Path)} ({tip ?? reason})");
        done(Request.Sender == Sender.Host ? reason : tip ?? reason);
    }

    /// <summary>Hides the handles, bones and other overlays, and leaves a closeup, until the result is disposed.</summary>
    internal static TemporaryChanges PreShoting()
    {
        var changes = new TemporaryChanges();
        Closeup.Leave(changes);
        changes.Set(InputCom.Get.isShowGL, false, static shown => InputCom.Get.isShowGL = shown);
        changes.Set(ModelSublineCom.Get.isRenderObject, false, ModelSublineCom.Get.SetIsRenderObject);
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
            new($"{width} x {height} pixels cannot be drawn on this device; choose a size from 1 x 1 to 8000 x 6000", cause)
            {
                Data = { [Tip] = $"此设备无法绘制 {width} x {height} 像素的图片，请换用 1 x 1 到 8000 x 6000 之间的尺寸" },
            };
    }
}
