using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Knows the state of every node, and finds what has changed since the last look. So edits need not report what they do.</summary>
sealed class SceneTracker
{
    /// <summary>The number under which the display layers and the surroundings are tracked. No node has it.</summary>
    public const int Settings = 0;

    const long Now = 0;   // no edit has this number

    readonly Dictionary<int, NodeState> known = [];
    readonly HashSet<int> failed = [];   // nodes that could not be recorded
    long lastEdit;

    /// <summary>The indexes of all nodes in the order in which the scene lists them.</summary>
    public int[] Order { get; private set; } = [];

    public NodeState? Find(int index) => known.GetValueOrDefault(index);

    public void Set(int index, NodeState? state)
    {
        if (state == null) known.Remove(index);
        else known[index] = state;
    }

    /// <summary>Whether a node differs from its known state.</summary>
    public bool HasChanged(ArchiveBase node) => node.Alive() && Look(node, Now)?.Edit == Now;

    /// <summary>Returns the nodes that have changed, with their earlier states. A null state means that the node did not exist.</summary>
    public Dictionary<int, NodeState?> Update()
    {
        var edit = ++lastEdit;
        var changed = new Dictionary<int, NodeState?>();
        var order = new List<int>(Order.Length);
        var gone = known.Keys.ToHashSet();
        Learn(Settings, Follow(Find(Settings), SettingsState(), edit));
        foreach (var entity in Ring.Get.GetGoEntities<ArchiveBase>())
        {
            if (!entity.Alive() || entity.Get<ArchiveBase>() is not { } node) continue;
            order.Add(node.index);
            if (Look(node, edit) is { } state) Learn(node.index, state);
        }
        foreach (var index in gone)
        {
            changed[index] = known[index];
            known.Remove(index);
        }
        if (!order.SequenceEqual(Order)) Order = [.. order];
        return changed;

        void Learn(int index, NodeState now)
        {
            gone.Remove(index);
            if (now.Edit == edit) changed[index] = Find(index);
            known[index] = now;
        }
    }

    /// <summary>The present state of a node, with the given number if it has changed.</summary>
    NodeState? Look(ArchiveBase node, long edit)
    {
        var earlier = Find(node.index);
        try { return NodeState.Of(node) is { } now ? Follow(earlier, now, edit) : null; }
        catch (Exception e)
        {
            if (failed.Add(node.index)) Log.Error($"{node.Object.Name} cannot be recorded, so undo will leave it as it is", e);
            return earlier;
        }
    }

    static NodeState Follow(NodeState? earlier, NodeState now, long edit) =>
        earlier == null ? now with { Edit = edit, Move = edit } : now.Follow(earlier, edit);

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
