using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Records the main thread when it starts, for code that may also run on the detector's thread.</summary>
public sealed class ThreadObject : Component
{
    public static Thread? MainThread { get; private set; }

    public static bool IsStageThread() => MainThread == Thread.CurrentThread;

    protected override void Started() => MainThread = Thread.CurrentThread;
}
