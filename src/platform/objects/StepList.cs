using System.Runtime.InteropServices;

namespace Tovix.Platform;

/// <summary>The components that take part in one step, in the order of their creation.</summary>
sealed class StepList<T> : StepList where T : class
{
    readonly List<(Component Component, T Step)> items = [], arrivals = [];
    bool holes;

    public ReadOnlySpan<(Component Component, T Step)> Items => CollectionsMarshal.AsSpan(items);

    public override void Enter(Component component)
    {
        if (component is T step) arrivals.Add((component, step));
    }

    public override void Leave(Component component) => holes |= component is T;

    public override void Settle()
    {
        if (holes)
        {
            items.RemoveAll(static i => !i.Component.IsOn);
            arrivals.RemoveAll(static i => !i.Component.IsOn);
            holes = false;
        }
        foreach (var arrival in arrivals)
        {
            var at = items.Count;
            while (at > 0 && items[at - 1].Component.Id < arrival.Component.Id) at--;
            if (at == 0 || items[at - 1].Component != arrival.Component) items.Insert(at, arrival);
        }
        arrivals.Clear();
    }
}

abstract class StepList
{
    public abstract void Enter(Component component);
    public abstract void Leave(Component component);

    /// <summary>Between frames: those who left go, those who came take their place by age.</summary>
    public abstract void Settle();
}
