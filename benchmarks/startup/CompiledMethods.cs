/*
 * Listens to the runtime's own events and keeps the handle of each compiled method once, under a
 * lock because events may arrive while another thread reads.
 */
using System.Diagnostics.Tracing;

/// <summary>Collects the handles of all methods that the runtime compiles from now on.</summary>
sealed class CompiledMethods : EventListener
{
    const EventKeywords Compilation = (EventKeywords)0x10;

    /// <summary>
    /// Set before the base constructor runs, which may already enable the events.
    /// </summary>
    readonly HashSet<nint> handles = [];

    public int Count
    {
        get { lock (handles) return handles.Count; }
    }

    public nint[] Take()
    {
        lock (handles) return [.. handles];
    }

    protected override void OnEventSourceCreated(EventSource source)
    {
        if (source.Name == "Microsoft-Windows-DotNETRuntime") EnableEvents(source, EventLevel.Verbose, Compilation);
    }

    protected override void OnEventWritten(EventWrittenEventArgs e)
    {
        // The name may end in a version suffix.
        if (e.EventName?.StartsWith("MethodLoadVerbose") != true) return;
        lock (handles) handles.Add((nint)(ulong)e.Payload![0]!);
    }
}
