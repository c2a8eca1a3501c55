namespace Tovix.Platform;

/// <summary>Runs the stacks in which something changed, deepest first: an outer one needs the sizes of the inner.</summary>
public static class Layout
{
    static readonly List<Stack> marked = [];
    static readonly List<IAfterLayout> followers = [];
    static Stack? placing;
    static long followedAt;

    /// <summary>Places everything that waits, at or below the node, before the next line.</summary>
    public static void Now(RectNode node) => Run(node);

    internal static void Run()
    {
        Run(null);
        // Lists and scroll views follow each other's sizes, which settles in two rounds.
        for (var round = 0; round < 4 && followedAt != Canvas.PlacesVersion; round++)
        {
            followedAt = Canvas.PlacesVersion;
            for (var i = followers.Count - 1; i >= 0; i--)
                if (i < followers.Count) followers[i].AfterLayout();
            Run(null);
        }
    }

    internal static void Enter(IAfterLayout follower) => followers.Add(follower);
    internal static void Leave(IAfterLayout follower) => followers.Remove(follower);

    internal static void Mark(Stack? stack)
    {
        if (stack == null || stack.Marked || stack == placing) return;
        stack.Marked = true;
        marked.Add(stack);
    }

    static void Run(RectNode? under)
    {
        while (TakeDeepest(under) is { } stack)
        {
            stack.Marked = false;
            if (!stack.IsOn) continue;
            placing = stack;
            try { stack.Place(); }
            finally { placing = null; }
        }
    }

    static Stack? TakeDeepest(RectNode? under)
    {
        var (best, deepest) = (-1, -1);
        for (var i = 0; i < marked.Count; i++)
        {
            if (under != null && !marked[i].Transform.IsWithin(under)) continue;
            var depth = 0;
            for (var t = marked[i].Transform.Parent; t != null; t = t.Parent) depth++;
            if (depth > deepest) (best, deepest) = (i, depth);
        }
        if (best < 0) return null;
        var stack = marked[best];
        marked.RemoveAt(best);
        return stack;
    }
}

/// <summary>Runs when any interface object has moved, after the stacks.</summary>
interface IAfterLayout { void AfterLayout(); }
