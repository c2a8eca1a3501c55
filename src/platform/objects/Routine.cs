namespace Tovix.Platform;

/// <summary>A running routine, to stop it or to wait for its end.</summary>
public sealed class Routine
{
    internal Routine(Component owner, IEnumerator<Wait> steps) => (Owner, Steps) = (owner, steps);

    internal Component Owner { get; }
    internal IEnumerator<Wait> Steps { get; }
    internal Wait Waits { get; set; } = Wait.Frame;
    internal long WaitsSince { get; set; }

    public bool Ended { get; private set; }

    public void Stop() => Ended = true;
}
