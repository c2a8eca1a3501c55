using Tovix3;
using static Tovix3.SaveTovixPose.Types;

namespace RuruzAdi;

/// <summary>Saves self-made poses and objects for the menus, and tells them whether the store has written its file.</summary>
public static class SelfMadeStore
{
    static readonly List<(OperTarget Target, Action<bool> Finished)> pending = [];

    static SelfMadeStore() => EventManager.AddEventListener(SaveEvent.SELF_MADE_SAVED, OnSaved);

    /// <summary>Adds the selected object, its pose or the whole scene to the store, then calls back with whether that succeeded.</summary>
    public static void Save(OperTarget target, Action<bool> finished)
    {
        pending.Add((target, finished));
        Menu.Send(Method.SaveTovixPose, new SaveTovixPose { OperTarget = target, OperType = OperType.Save });
    }

    /// <summary>Explains an empty list of the store and how to fill it.</summary>
    public static string EmptyTip(OperTarget target)
    {
        var (content, source) = target switch
        {
            OperTarget.Pose => ("动作", "角色"),
            OperTarget.LeftHand => ("左手手势", "角色"),
            OperTarget.RightHand => ("右手手势", "角色"),
            OperTarget.Actor => ("角色", "角色"),
            OperTarget.Prop => ("道具", "道具"),
            OperTarget.Quad => ("面片", "面片"),
            _ => ("场景", "场景"),
        };
        return $"暂无自制{content}，选中{source}后点击“保存自制”";
    }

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
