using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Knows the state of every node, and finds what has changed since the last look. So edits need not report what they do.</summary>
sealed class SceneTracker
{
    /// <summary>The number under which the display layers and the surroundings are tracked. No node has it.</summary>
    public const int Settings = 0;

    readonly Dictionary<int, NodeVersion> known = [];
    readonly HashSet<int> failed = [];   // nodes that could not be recorded

    /// <summary>The indexes of all nodes in the order in which the scene lists them.</summary>
    public int[] Order { get; private set; } = [];

    public NodeVersion? Find(int index) => known.GetValueOrDefault(index);

    public void Set(int index, NodeVersion? version)
    {
        if (version == null) known.Remove(index);
        else known[index] = version;
    }

    /// <summary>Whether a node has been edited since the last look.</summary>
    public bool IsEdited(ArchiveBase node, MovingNodes moving) => node.Alive() && Look(node) is { } now
        && (Find(node.index) is not { } last || now.Settled(moving, last.State).IsEdited(last.State));

    /// <summary>Returns the nodes that have changed, with their last versions. Null means that the node did not exist.</summary>
    public Dictionary<int, NodeVersion?> Update(MovingNodes moving)
    {
        var changed = new Dictionary<int, NodeVersion?>();
        var order = new List<int>(Order.Length);
        var gone = known.Keys.ToHashSet();
        Learn(Settings, SettingsState());
        foreach (var entity in Ring.Get.GetGoEntities<ArchiveBase>())
        {
            if (!entity.Alive() || entity.Get<ArchiveBase>() is not { } node) continue;
            order.Add(node.index);
            if (Look(node) is { } state) Learn(node.index, state);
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
            var last = Find(index);
            var settled = last == null ? now : now.Settled(moving, last.State);
            if (last != null && !settled.IsEdited(last.State)) last.Follow(now);
            else
            {
                changed[index] = last;
                known[index] = new(settled, last) { State = now };
            }
        }
    }

    NodeState? Look(ArchiveBase node)
    {
        try { return NodeState.Of(node); }
        catch (Exception e)
        {
            if (failed.Add(node.index)) Log.Error($"{node.Object.Name} cannot be recorded, so undo will leave it as it is", e);
            return Find(node.index)?.State;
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
