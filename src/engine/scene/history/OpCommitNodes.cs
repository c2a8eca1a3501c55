namespace Tovix3;

/// <summary>
/// The state of the scene between two edits. It holds only the nodes that one of the two has changed; null stands for a node that does not
/// exist.
/// </summary>
sealed class OpCommitNodes(SceneTracker scene) : IOperCommit
{
    readonly Dictionary<int, NodeState?> states = [];

    public bool Contains(int index) => states.ContainsKey(index);

    public NodeState? Find(int index) => states.GetValueOrDefault(index);

    public void Set(int index, NodeState? state) => states[index] = state;

    /// <summary>The indexes of all nodes in the order in which the scene lists them. Set when the history leaves this state.</summary>
    public int[] Order { get; set; } = [];

    /// <summary>
    /// Whether the scene is in this state again without an undo. View undo can bring back the picture of a camera that an edit has moved.
    /// </summary>
    public bool IsReached => states.All(entry =>
        scene.Find(entry.Key) is var now && (entry.Value?.Edit == now?.Edit || entry.Value?.IsSameView(now) == true));

    /// <summary>
    /// Call this before the history leaves this state. Looking around is no edit, but a camera that comes back has to show what it showed
    /// when it went.
    /// </summary>
    public void Leave()
    {
        Order = scene.Order;
        foreach (var (index, state) in states)
            if (scene.Find(index) is { } current) states[index] = state?.KeepViewpoint(current);
    }

    public void Undo() => new SceneRestorer(scene).Restore(states, Order);
}
