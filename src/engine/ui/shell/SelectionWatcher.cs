using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Tells the interface what kind of thing is selected, whoever selected it.</summary>
public sealed class SelectionWatcher : Component, ILateUpdate
{
    readonly List<Transform> seen = [];

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        var selected = ObjSelectCom.Get.Selected;
        if (IsSeen(selected)) return;
        seen.Clear();
        foreach (var item in selected) seen.Add(item.transform);
        EventManager.Post(MODEL_EVENT.SELECT_TYPE, selected.Count switch
        {
            0 => ObjType.None,
            1 => selected[0].objType,
            _ => ObjType.MultiSelect,
        });
    }

    bool IsSeen(IReadOnlyList<ObjTranInfo> selected)
    {
        if (selected.Count != seen.Count) return false;
        for (var i = 0; i < seen.Count; i++)
            if (selected[i].transform != seen[i]) return false;
        return true;
    }
}
