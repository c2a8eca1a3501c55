using Tovix3;
using static Tovix3.SaveTovixPose.Types;

namespace RuruzAdi;

/// <summary>The store of self-made poses and objects, as the menus use it.</summary>
public static class SelfMadeStore
{
    static readonly List<(OperTarget Target, Action<bool> Finished)> pending = [];

    static SelfMadeStore() => EventManager.AddEventListener(SaveEvent.SELF_MADE_SAVED, OnSaved);

    /// <summary>Adds the selected object, its pose or the whole scene to the store, then calls back with whether that succeeded.</summary>
    public static void Save(OperTarget target, Action<bool> finished)
    {
        pending.Add((target, finished));
        Edit(target, OperType.Save, index: 0);
    }

    /// <summary>
    /// Receives a question, the caption of the button that agrees, and an action that undo cannot take back. The host sets this to ask the
    /// user first.
    /// </summary>
    public static Action<string, string, Action> ConfirmLoss { get; set; } = static (_, _, act) => act();

    /// <summary>Deletes an entry and closes the row of actions for it, if the user agrees.</summary>
    public static void Delete(OperTarget target, int index, int actionRow) => IfConfirmed("删除", target, index, current =>
    {
        Edit(target, OperType.Delete, current);
        Menu.Bottom.Remove(actionRow);   // A second tap would delete the entry that moves up.
    });

    /// <summary>Replaces an entry by the selected object or its pose, if the user agrees.</summary>
    public static void Overwrite(OperTarget target, int index) =>
        IfConfirmed("覆盖", target, index, current => Edit(target, OperType.OverWrite, current));

    public static void Copy(OperTarget target, int index) => Edit(target, OperType.Copy, index);

    static void Edit(OperTarget target, OperType operation, int index) =>
        Menu.Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = target, OperType = operation, Index = index });

    /// <param name="act">Receives the index that the entry has by then.</param>
    static void IfConfirmed(string verb, OperTarget target, int index, Action<int> act)
    {
        // Another copy of the program may have deleted the entry, and a host can do that during the question.
        if (Captions(target).ElementAtOrDefault(index) is not { } caption) return;
        var entry = ArchiveCom.Get.diyPoseData.List(target)[index];
        ConfirmLoss($"要{verb}自制{ContentName(target)}“{caption}”吗？", verb, () =>
        {
            var entries = ArchiveCom.Get.diyPoseData.List(target);
            var current = index < entries.Count && Equals(entries[index], entry) ? index : entries.IndexOf(entry);
            if (current >= 0) act(current);
        });
    }

    /// <summary>What the entries of one kind are called in their list. Poses have no names.</summary>
    public static IEnumerable<string> Captions(OperTarget target) =>
        ArchiveCom.Get.diyPoseData.List(target).Cast<object>().Select((entry, i) => entry switch
        {
            ArchiveNode node => Menu.NodeLabel(node.Name),
            _ when target == OperTarget.Pose => $"动作_{i}",
            _ => $"{i}",
        });

    /// <summary>Explains an empty list of the store and how to fill it.</summary>
    public static string EmptyTip(OperTarget target)
    {
        var source = DiyPoseData.IsPose(target) ? "角色" : ContentName(target);
        return $"暂无自制{ContentName(target)}，选中{source}后点击“保存自制”";
    }

    static string ContentName(OperTarget target) => target switch
    {
        OperTarget.Pose => "动作",
        OperTarget.LeftHand => "左手手势",
        OperTarget.RightHand => "右手手势",
        OperTarget.Actor => "角色",
        OperTarget.Prop => "道具",
        OperTarget.Quad => "面片",
        _ => "场景",
    };

    // Commands are executed in order, so the oldest request for a target is the one that has finished.
    static void OnSaved(OperTarget target, bool succeeded)
    {
        var index = pending.FindIndex(request => request.Target == target);
        if (index < 0) return;
        var finished = pending[index].Finished;
        pending.RemoveAt(index);
        finished(succeeded);
    }
}
