/*
 * Buffers joins and leaves until ApplyChanges, which Loop calls before the frame's steps, because
 * Loop iterates the span from Items while components run and the list must not change under it.
 */
using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>The components that take part in one step of the frame, in creation order.</summary>
sealed class StepList<T> : StepList where T : class
{
    readonly List<(Component Component, T Step)> items = [];
    readonly List<(Component Component, T Step)> added = [];
    bool hasRemovals;

    public ReadOnlySpan<(Component Component, T Step)> Items => CollectionsMarshal.AsSpan(items);

    public override void Add(Component component)
    {
        if (component is T step) added.Add((component, step));
    }

    public override void Remove(Component component) => hasRemovals |= component is T;

    public override void ApplyChanges()
    {
        if (hasRemovals)
        {
            // A component that left and came back in the meantime is on again, so it stays here
            // and its second entry is skipped below.
            items.RemoveAll(static i => !i.Component.IsOn);
            added.RemoveAll(static i => !i.Component.IsOn);
            hasRemovals = false;
        }
        foreach (var item in added)
        {
            // Later components have lower ids, so the list descends: -5 joining [-3, -7] passes
            // -7, stops at -3 and goes in at index 1.
            var at = items.Count;
            while (at > 0 && items[at - 1].Component.Id < item.Component.Id) at--;
            if (at == 0 || items[at - 1].Component != item.Component) items.Insert(at, item);
        }
        added.Clear();
    }
}

abstract class StepList
{
    public abstract void Add(Component component);
    public abstract void Remove(Component component);

    /// <summary>Applies the additions and removals of the last frame, keeping creation order.</summary>
    public abstract void ApplyChanges();
}
