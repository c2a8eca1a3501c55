namespace Tovix.Platform;

/// <summary>A handle for stopping a running routine or waiting for its end.</summary>
public sealed class Routine
{
    internal Routine(Component owner, IEnumerator<Wait> steps)
    {
        Owner = owner;
        Steps = steps;
    }

    internal Component Owner { get; }
    internal IEnumerator<Wait> Steps { get; }
    internal Wait CurrentWait { get; set; } = Wait.Frame;
    internal long WaitStartFrame { get; set; }

    public bool Ended { get; private set; }

    public void Stop() => Ended = true;
}
