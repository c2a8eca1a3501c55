/*
 * Keeps recorded actions in one list, split by doneCount into done ones and undone ones. Undo and
 * Redo move that border by one and run the action they pass, between a start and an end event.
 * Recording cuts off the undone part, and actions that leave the list are told so that they can
 * release what they hold.
 */
namespace Zarn;

public enum UndoRedoOpType { Undo, Redo }

/// <summary>The toolkit's own undo stack. It has nothing to do with the scene's history.</summary>
public sealed class ZarnUndoRedo : ToolkitSingleton<ZarnUndoRedo>
{
    readonly List<IUndoRedoAction> actions = [];

    // The actions from this index on have been undone.
    int doneCount;

    public event Action<IUndoRedoAction>? UndoStart, UndoEnd;
    public event Action<IUndoRedoAction>? RedoStart, RedoEnd;
    public event Action<UndoRedoOpType, YesNoAnswer>? CanUndoRedo;

    public bool IsEnabled { get; private set; } = true;

    /// <summary>Setting it clears the stack.</summary>
    public int ActionLimit
    {
        get;
        set
        {
            ClearActions();
            field = Math.Max(value, 1);
        }
    } = 50;

    public void SetEnabled(bool enabled) => IsEnabled = enabled;

    public void RecordAction(IUndoRedoAction action)
    {
        if (!IsEnabled) return;
        // A new action makes the undone ones unreachable. With 5 actions and a doneCount of 3, the
        // last 2 are removed.
        Remove(doneCount, actions.Count - doneCount);
        actions.Add(action);
        // The list grows by one per call, so dropping the oldest is enough: at a limit of 50, the
        // 51st action pushes out the first.
        if (actions.Count > ActionLimit) Remove(0, 1);
        doneCount = actions.Count;
    }

    public void Undo()
    {
        if (doneCount == 0 || !IsAllowed(UndoRedoOpType.Undo)) return;
        // The border moves before the events and the action run.
        var action = actions[--doneCount];
        UndoStart?.Invoke(action);
        action.Undo();
        UndoEnd?.Invoke(action);
    }

    public void Redo()
    {
        if (doneCount == actions.Count || !IsAllowed(UndoRedoOpType.Redo)) return;
        var action = actions[doneCount++];
        RedoStart?.Invoke(action);
        action.Redo();
        RedoEnd?.Invoke(action);
    }

    public void ClearActions()
    {
        Remove(0, actions.Count);
        doneCount = 0;
    }

    /// <summary>Handles Ctrl+Z and Ctrl+Y.</summary>
    public void Update_SystemCall()
    {
        if (!ZarnInput.IsKeyPressed(Key.LeftCtrl)) return;
        if (ZarnInput.WasKeyPressedThisFrame(Key.Z)) Undo();
        else if (ZarnInput.WasKeyPressedThisFrame(Key.Y)) Redo();
    }

    bool IsAllowed(UndoRedoOpType operation)
    {
        // A disabled stack refuses both operations but keeps its actions. Without listeners or
        // votes the answer is yes.
        if (!IsEnabled) return false;
        var answer = new YesNoAnswer();
        CanUndoRedo?.Invoke(operation, answer);
        return !answer.HasNo;
    }

    void Remove(int start, int count)
    {
        // Copied first, so that the actions are already off the list when they are told.
        var removed = actions.GetRange(start, count);
        actions.RemoveRange(start, count);
        foreach (var action in removed) action.OnRemovedFromUndoRedoStack();
    }
}
