using Tovix.Platform;
using Tovix3;
using Tovix3.Native;

namespace RuruzAdi;

/// <summary>Posts the type of the selection whenever the selection changes, whether by the user or by a command.</summary>
public sealed class SelectionWatcher : Component, ILateUpdate
{
    readonly List<Transform> previous = [];
    ArchiveCamera? previousCamera;

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        var selected = ObjSelectCom.Get.Selected;
        var camera = CameraCom.Get.Current;
        if (camera == previousCamera && IsUnchanged(selected)) return;
        previousCamera = camera;
        UiEvents.DropNumber();   // it was typed for the selection or the view before
        if (IsUnchanged(selected)) return;
        // Drawing a path selects its newest handle. The row that ends the drawing has to stay.
        if (selected is [var only] && only.transform.Alive() && only.transform.Object.Above<ArchivePath>() is { IsDrawing: true }) return;
        previous.Clear();
        foreach (var item in selected) previous.Add(item.transform);
        EngineChangeCom.Get.Report();
        EventManager.Post(MODEL_EVENT.SELECT_TYPE, selected.Count switch
        {
            0 => ObjType.None,
            1 => selected[0].objType,
            _ => ObjType.MultiSelect,
        });
    }

    bool IsUnchanged(SelectionList selected)
    {
        if (selected.Count != previous.Count) return false;
        for (var i = 0; i < previous.Count; i++)
            if (selected[i].transform != previous[i]) return false;
        return true;
    }
}
