using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Knows the state of every node, and finds what has changed since the last look. So edits need not report what they do.</summary>
sealed class SceneTracker
{
    /// <summary>The number under which the display layers and the surroundings are tracked. No node has it.</summary>
    public const int Settings = 0;

    readonly Dictionary<int, NodeState> known = [];
    readonly HashSet<int> moving = [];
    long lastEdit;

    /// <summary>The indexes of all nodes in the order in which the scene lists them.</summary>
    public int[] Order { get; private set; } = [];

    public NodeState? Find(int index) => known.GetValueOrDefault(index);

    public void Set(int index, NodeState? state)
    {
        if (state == null) known.Remove(index);
        else known[index] = state;
    }

    /// <summary>Ignores what happens to a node until <see cref="Resume"/>, because an animation moves it.</summary>
    public void Pause(int index) => moving.Add(index);
    public void Resume(int index) => moving.Remove(index);

    /// <summary>Returns the nodes that have changed, with their earlier states. A null state means that the node did not exist.</summary>
    public Dictionary<int, NodeState?> Update(bool includesPaused = false)
    {
        var edit = ++lastEdit;
        var changed = new Dictionary<int, NodeState?>();
        var order = new List<int>(Order.Length);
        var gone = known.Keys.ToHashSet();
        Look(Settings, SettingsState());
        foreach (var entity in Ring.Get.GetGoEntities<ArchiveBase>())
        {
            if (!entity.Alive() || entity.Get<ArchiveBase>() is not { } node) continue;
            order.Add(node.index);
            if (!includesPaused && moving.Contains(node.index)) gone.Remove(node.index);
            else if (NodeState.Of(node) is { } state) Look(node.index, state);
        }
        foreach (var index in gone)
        {
            changed[index] = known[index];
            known.Remove(index);
            moving.Remove(index);   // undo brings it back under the same number
        }
        if (!order.SequenceEqual(Order)) Order = [.. order];
        return changed;

        void Look(int index, NodeState now)
        {
            gone.Remove(index);
            var earlier = known.GetValueOrDefault(index);
            now = earlier == null ? now with { Edit = edit, Move = edit } : now.Follow(earlier, edit);
            known[index] = now;
            if (now.Edit == edit) changed[index] = earlier;
        }
    }

    static NodeState SettingsState() => new()
    {
        Record = new()
        {
            Ext = Any.Pack(new TovixScene
            {
                DisplayLayers = { DisplayLayerCom.Get.GetData() },
                // Each camera has its own background, which comes and goes with the view.
                GiSettings = { ArchiveCom.Get.SaveGI().Where(static entry => entry.Key != "IsGradientBgOn") },
            }),
        },
    };
}
