namespace Tovix3;

/// <summary>The scene between two edits.</summary>
sealed class OpCommitNodes(SceneTracker scene) : IOperCommit
{
    /// <summary>The nodes that one of the two edits has changed. Null stands for a node that does not exist.</summary>
    public Dictionary<int, NodeVersion?> Nodes { get; } = [];

    /// <summary>The indexes of all nodes in the order in which the scene lists them.</summary>
    public int[] Order { get; set; } = [];

    /// <summary>
    /// Whether the scene is in this state again without an undo. View undo can bring back the picture of a camera that an edit has moved.
    /// </summary>
    public bool IsReached => Nodes.All(node => scene.Find(node.Key) is var now
        && (now == node.Value || now != null && node.Value?.State.Matches(now.State) == true));

    public void Undo() => new SceneRestorer(scene).Restore(Nodes, Order);
}
