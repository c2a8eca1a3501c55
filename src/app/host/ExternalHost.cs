using Tovix3;
using Tovix3.Tools;
using static Tovix3.Command.Types;

namespace Tovix.App;

/// <summary>
/// Stands for another program that owns the scenes. That program cannot save any more when the user closes the window or the system ends
/// this one, so unsaved work is then written to a new file, and the other program is told where.
/// </summary>
sealed class ExternalHost
{
    public SceneChanges Changes { get; } = new();

    public void Receive(Command command)
    {
        switch (command.Main)
        {
            case Method.InitComplete: Changes.Start(); break;
            case Method.LoadTovixSceneFinished when ArchiveCom.Get.lastLoad != SceneSource.None: Changes.MarkSavedOnceSettled(); break;
            case Method.SaveTovixSceneDone when command.Details.Unpack<SaveTovixSceneDone>() is { ErrCode: 0, Path: "" }:
                Changes.MarkSaved(ArchiveCom.Get.lastSaved!);
                break;
        }
    }

    public void Update()
    {
        if (Changes.Update()) Changes.Look();
    }

    /// <inheritdoc cref="SceneChanges.Rescue"/>
    public bool Rescue(bool isFrameRunning = false)
    {
        var isSafe = Changes.Rescue(new(), isFrameRunning, out var path);
        var answer = isSafe
            ? new SaveTovixSceneDone { Path = path ?? "" }
            : new SaveTovixSceneDone { ErrCode = 1, Error = "The program has to end, but could not write the unsaved scene anywhere" };
        if (!isSafe || path != null) ProtocalTools.SendProtocal(Method.SaveTovixSceneDone, answer);
        return isSafe;
    }
}
