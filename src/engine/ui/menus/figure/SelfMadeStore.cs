using System.Collections;
using Google.Protobuf;
using Tovix.Platform;
using Tovix3;
using static Tovix3.SaveTovixPose.Types;

namespace RuruzAdi;

/// <summary>
/// The store of self-made poses and objects, as the menus use it. They know an entry by its content, because hosts and other copies of the
/// program can change its place.
/// </summary>
public static class SelfMadeStore
{
    static readonly List<(OperTarget Target, Action<bool> Finished)> pending = [];

    static SelfMadeStore() => EventManager.AddEventListener(SaveEvent.SELF_MADE_SAVED, OnSaved);

    /// <summary>
    /// Adds the selected object, its pose or the whole scene to the store, then calls back with whether that succeeded. A double click adds
    /// it once.
    /// </summary>
    public static void Save(OperTarget target, Action<bool> finished)
    {
        if (Input.ClickCount > 1) return;
        pending.Add((target, finished));
        Send(target, OperType.Save, index: 0);
    }

    /// <summary>
    /// Receives a question, the caption of the button that agrees, and an action that undo cannot take back. The host sets this to ask the
    /// user first.
    /// </summary>
    public static Action<string, string, Action> ConfirmLoss { get; set; } = static (_, _, act) => act();

    /// <summary>Deletes an entry, if the user agrees.</summary>
    public static void Delete(OperTarget target, IMessage entry) => IfConfirmed("删除", target, OperType.Delete, entry);

    /// <summary>Replaces an entry by the selected object or its pose, if the user agrees.</summary>
    public static void Overwrite(OperTarget target, IMessage entry) => IfConfirmed("覆盖", target, OperType.OverWrite, entry);

    public static void Copy(OperTarget target, IMessage entry) => Edit(target, OperType.Copy, entry);

    /// <summary>One button for each entry of a kind. It posts the key with the entry.</summary>
    public static ButtonParams[] Row<T>(OperTarget target, Func<string, ButtonParams> button, ClickKey<T> key) where T : IMessage =>
        [.. Entries(target).Cast<T>().Select(entry => button(CaptionOf(entry)).Posts(key, entry))];

    public static bool Contains(OperTarget target, IMessage entry) => Entries(target).Contains(entry);

    static IList Entries(OperTarget target) => ArchiveCom.Get.diyPoseData.List(target);

    static void Edit(OperTarget target, OperType operation, IMessage entry)
    {
        if (Contains(target, entry)) Send(target, operation, Entries(target).IndexOf(entry));
    }

    static void Send(OperTarget target, OperType operation, int index) =>
        Menu.Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = target, OperType = operation, Index = index });

    static void IfConfirmed(string verb, OperTarget target, OperType operation, IMessage entry)
    {
        if (!Contains(target, entry)) return;
        ConfirmLoss($"要{verb}自制{ContentName(target)}“{CaptionOf(entry)}”吗？", verb, () => Edit(target, operation, entry));
    }

    static string CaptionOf(IMessage entry) => Menu.NodeLabel(DiyPoseData.NameOf(entry));

    /// <summary>Explains an empty list of the store and how to fill it.</summary>
    public static string EmptyTip(OperTarget target)
    {
        var source = DiyPoseData.IsPose(target) ? "角色" : ContentName(target);
        var way = target == OperTarget.Scene ? "请点击“编辑工具 > 场景工具 > 保存自制”" : $"选中{source}后点击“保存自制”";
        return $"暂无自制{ContentName(target)}，{way}";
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
