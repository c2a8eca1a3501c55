namespace Zarn;

/// <summary>Records new objects. Undo only deactivates them; they are destroyed once they can no longer be redone.</summary>
public sealed class PostObjectSpawnAction(IEnumerable<SceneObject> spawnedParents) : IUndoRedoAction
{
    readonly List<SceneObject> objects = [.. spawnedParents];
    bool isUndone;

    public void Execute() => ZarnUndoRedo.Get?.RecordAction(this);
    public void Undo() => SetUndone(true);
    public void Redo() => SetUndone(false);

    public void OnRemovedFromUndoRedoStack()
    {
        if (isUndone) objects.ForEach(item => item.Destroy());
        objects.Clear();
    }

    void SetUndone(bool undone)
    {
        isUndone = undone;
        foreach (var item in objects) item.Active = !undone;
    }
}
