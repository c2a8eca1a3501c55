namespace Tovix3;

/// <summary>
/// A node from one edit of it to the next. All records of the history in which the node is the same share its version, and so take over
/// what is no edit: a camera that comes back shows what it showed when it went.
/// </summary>
sealed class NodeVersion(NodeState state, NodeVersion? earlier)
{
    public NodeState State { get; set; } = state;

    /// <summary>Stands for the place to which an edit has moved a camera. Versions that differ only in other settings share it.</summary>
    public object Place { get; } = earlier == null || state.HasMoved(earlier.State) ? new() : earlier.Place;
}
