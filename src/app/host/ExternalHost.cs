using RuruzAdi;
using Tovix3;
using Tovix3.Tools;
using static Tovix3.Command.Types;

namespace Tovix.App;

/// <summary>
/// Stands for another program that owns the scenes. It saves them itself, unless they have to go before it can.
/// </summary>
sealed class ExternalHost
{
    bool hasScene;

    public Project Project { get; } = new(isForHost: true);

    public void Receive(Command command)
    {
        if (command.Main == Method.InitComplete) Project.Start();
        if (command.Main != Method.LoadTovixSceneFinished || ArchiveCom.Get.lastLoad == SceneSource.None) return;
        Project.Changes.MarkSavedOnceSettled();
        Project.UnsavedFile.Use(null);
        if (!hasScene) TellOfRescued();
        hasScene = true;
    }

    /// <summary>The program that was the host when the scenes were written may have crashed before it learned of them.</summary>
    static void TellOfRescued()
    {
        foreach (var path in RescuedScenes.Find())
        {
            ProtocalTools.SendProtocal(Method.SaveTovixSceneDone, new SaveTovixSceneDone { Path = path });
            TipsView.Show($"上次退出时未保存的更改在 {path}");
        }
    }

    public void Update()
    {
        if (Project.Changes.Update()) Project.Changes.Look();
        Project.UnsavedFile.Update();
    }
}
