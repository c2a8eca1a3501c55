namespace Tovix.Platform;

/// <summary>Lays out the dirty stacks, deepest first, because an outer stack needs the sizes of the inner ones.</summary>
public static class Layout
{
    static readonly List<Stack> dirty = [];
    static readonly List<IAfterLayout> listeners = [];
    static Stack? placing;
    static long notifiedVersion;

    /// <summary>Immediately performs the pending layout of the node and its descendants.</summary>
    public static void Now(RectNode node) => Run(node);

    internal static void Run()
    {
        Run(null);
        if (notifiedVersion == Canvas.LatestPlacementVersion) return;
        // Lists and scroll views depend on each other's sizes; this normally converges in two rounds.
        for (var round = 0; round < 4 && notifiedVersion != Canvas.LatestPlacementVersion; round++)
        {
            notifiedVersion = Canvas.LatestPlacementVersion;
            for (var i = listeners.Count - 1; i >= 0; i--)
                if (i < listeners.Count) Guard.Run(listeners[i], listeners[i], static listener => listener.AfterLayout());
            Run(null);
        }
        UiEvents.UpdateHighlights();
    }

    internal static void Enter(IAfterLayout listener) => listeners.Add(listener);
    internal static void Leave(IAfterLayout listener) => listeners.Remove(listener);

    internal static void Mark(Stack? stack)
    {
        if (stack == null || stack.Marked || stack == placing) return;
        stack.Marked = true;
        dirty.Add(stack);
    }

    static void Run(RectNode? under)
    {
        while (TakeDeepest(under) is { } stack)
        {
            stack.Marked = false;
            if (!stack.IsOn) continue;
            placing = stack;
            Guard.Run(stack, stack, static stack => stack.Place());
            placing = null;
        }
    }

    static Stack? TakeDeepest(RectNode? under)
    {
        var best = -1;
        var deepest = -1;
        for (var i = 0; i < dirty.Count; i++)
        {
            if (under != null && !dirty[i].Transform.IsWithin(under)) continue;
            var depth = 0;
            for (var t = dirty[i].Transform.Parent; t != null; t = t.Parent) depth++;
            if (depth > deepest)
            {
                best = i;
                deepest = depth;
            }
        }
        if (best < 0) return null;
        var stack = dirty[best];
        dirty.RemoveAt(best);
        return stack;
    }
}

/// <summary>Called after the stacks are laid out, in frames in which any UI object has moved.</summary>
interface IAfterLayout { void AfterLayout(); }
