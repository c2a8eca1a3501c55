namespace Tovix3;

/// <summary>
/// A node from one edit of it to the next. All records of the history in which the node is the same share its version, and so take over
/// what is no edit: a camera that comes back shows what it showed when it went.
/// </summary>
sealed class NodeVersion(NodeState state, NodeVersion? earlier)
{
    NodeState? uncomposed;   // before somebody turned the view through this camera

    public NodeState State { get; set; } = state;

    /// <summary>Stands for the place to which an edit has moved a camera. Versions that differ only in other settings share it.</summary>
    public object Place { get; } = earlier == null || state.HasMoved(earlier.State) ? new() : earlier.Place;

    public bool IsComposed => uncomposed != null && !State.HasSameView(uncomposed);

    /// <summary>Takes over what is no edit.</summary>
    public void Follow(NodeState now)
    {
        if (now.IsViewpoint && State.IsViewpoint && !now.HasSameView(State)) uncomposed ??= State;
        State = now;
    }

    /// <summary>Returns an earlier version: where the edit left the camera, before somebody composed a picture through it.</summary>
    public NodeVersion SplitComposition()
    {
        var placed = new NodeVersion(State.WithViewpoint(uncomposed!), earlier: null);
        uncomposed = null;
        return placed;
    }
}
