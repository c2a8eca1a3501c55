using Tovix.Platform;

namespace Tovix3;

/// <summary>
/// Leads the view of a camera away for a while. The camera's own viewpoint comes back at the end, and with it the history of its views.
/// </summary>
sealed class Detour
{
    readonly Viewpoint home;
    readonly OperStackBase? views;

    public Detour(ArchiveCamera camera)
    {
        InputCom.Get.StopCameraOptCoroutine();
        InputCom.RecordComposedView();
        home = Viewpoint.Of(camera);
        views = OperStackCom.Get.ReplaceViewHistory(camera);
    }

    /// <summary>Puts the camera back for a moment. The view stays where it is.</summary>
    public void Suspend(TemporaryChanges changes)
    {
        if (home.Camera.Alive()) home.Place(changes);
    }

    public void End()
    {
        if (!home.Camera.Alive()) return;
        home.Show();
        OperStackCom.Get.ReplaceViewHistory(home.Camera, views);
    }

    /// <summary>Ends the detour where it has led, as if the user had gone there.</summary>
    public void Stay()
    {
        if (!home.Camera.Alive()) return;
        OperStackCom.Get.ReplaceViewHistory(home.Camera, views);
        OperStackCom.Get.RecordViewIfMoved(home.Camera);
    }
}
