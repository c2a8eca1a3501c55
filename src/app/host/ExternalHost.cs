using RuruzAdi;
using Tovix3;
using Tovix3.Tools;

namespace Tovix.App;

/// <summary>
/// Stands for another program that owns the scenes. It saves them itself, unless they have to go before it can.
/// </summary>
sealed class ExternalHost : Host
{
    readonly Func<bool> isGone;
    bool hasScene;

    /// <param name="isGone">Whether nobody can read the answers any more, perhaps because the other program has crashed.</param>
    public ExternalHost(Script script, Func<bool> isGone) : base(script)
    {
        this.isGone = isGone;
        Project.Changes.CountScripts = true;   // they may pass on what a person does in a window of the other program
    }

    protected override bool HoldsWork => base.HoldsWork || isGone();

    protected override void Update()
    {
        base.Update();
        if (IsReady) Project.Update();
    }

    protected override void Handle(Command command)
    {
        base.Handle(command);
        if (command.Main != Method.InitComplete) return;
        ArchiveCom.Get.Saved += _ => Project.Settle(ArchiveCom.Get.lastSaved);
        IsReady = true;
    }

    protected override void OnSceneReplaced()
    {
        base.OnSceneReplaced();
        if (!hasScene) UnsavedFile.Find().ForEach(Tell);
        hasScene = true;

        // The program that was the host when the scene was written may have crashed before it learned of it.
        static void Tell(string path)
        {
            ProtocalTools.SendProtocal(Method.SaveTovixSceneDone, new SaveTovixSceneDone { Path = path });
            TipsView.Show($"上次退出时未保存的更改在 {path}");
        }
    }
}
