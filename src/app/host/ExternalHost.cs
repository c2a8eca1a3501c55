using Tovix3;
using Tovix3.Native;
using Tovix3.Tools;
using static Tovix3.Command.Types;

namespace Tovix.App;

/// <summary>
/// Stands for another program that owns the scenes. That program cannot save any more when the user closes the window or the system ends
/// this one, so unsaved work is then written to a new file, and the other program is told where.
/// </summary>
sealed class ExternalHost
{
    readonly SceneChanges changes = new();

    public void Receive(Command command)
    {
        switch (command.Main)
        {
            case Method.InitComplete: NativeBridgeCom.Get.Dispatching += EndSettling; break;
            case Method.LoadTovixSceneFinished when ArchiveCom.Get.lastLoad != SceneSource.None: changes.MarkSavedOnceSettled(); break;
            case Method.SaveTovixSceneDone when ArchiveCom.Get.lastSaved is { } scene: changes.MarkSaved(scene); break;
        }
    }

    // The other program may send its first changes before the scene has settled.
    void EndSettling()
    {
        if (changes.IsSettling) changes.MarkSaved(SceneChanges.Snapshot());
    }

    public void Update() => changes.Update();

    /// <summary>Writes unsaved changes to a new file. Returns false if that failed.</summary>
    public bool Rescue()
    {
        // During a load the old scene has already been given up.
        if (ArchiveCom.Get.isLoading) return true;
        ArchiveCom.EndPreviews();
        if (!changes.Exist) return true;
        var path = RescuedScenes.Write(new());
        var answer = path != null
            ? new SaveTovixSceneDone { Path = path }
            : new SaveTovixSceneDone { ErrCode = 1, Error = "The program has to end, but could not write the unsaved scene anywhere" };
        ProtocalTools.SendProtocal(Method.SaveTovixSceneDone, answer);
        return path != null;
    }
}
