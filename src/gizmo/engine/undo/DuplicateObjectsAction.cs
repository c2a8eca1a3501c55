/*
 * Clones the given roots on Execute and leaves undo and redo to a PostObjectSpawnAction, which
 * switches the same clones off and on.
 */
namespace Zarn;

/// <summary>Clones hierarchies beside their originals.</summary>
public sealed class DuplicateObjectsAction(IEnumerable<SceneObject> rootObjects) : IUndoRedoAction
{
    /// <summary>
    /// Descendants of other given objects are dropped, as cloning their ancestor's hierarchy
    /// already covers them.
    /// </summary>
    readonly List<SceneObject> roots = WorldObjectEx.FilterParentsOnly(rootObjects);
    List<SceneObject> clones = [];
    PostObjectSpawnAction? spawn;

    public List<SceneObject> DuplicateResult => [.. clones];

    public void Execute()
    {
        clones = [.. roots.Where(root => root.Alive()).Select(Clone)];
        if (clones.Count == 0) return;
        spawn = new(clones);
        // Records this action and not the inner one, so a duplication takes a single undo step.
        ZarnUndoRedo.Get?.RecordAction(this);
    }

    public void Undo() => spawn?.Undo();
    public void Redo() => spawn?.Redo();
    public void OnRemovedFromUndoRedoStack() => spawn?.OnRemovedFromUndoRedoStack();

    static SceneObject Clone(SceneObject root) =>
        ObjectCloning.CloneHierarchy(root, ObjectCloning.DefaultConfig with { Parent = root.Transform.Parent, Layer = root.Layer });
}
