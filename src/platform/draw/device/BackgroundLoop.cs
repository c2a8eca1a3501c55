using System.Runtime.ExceptionServices;

namespace Tovix.Platform;

/// <summary>Runs a loop on several threads while the caller goes on. Unlike <see cref="Parallel"/> it allocates nothing.</summary>
sealed class BackgroundLoop(Action<int> body) : IThreadPoolWorkItem
{
    const int NotStarted = int.MaxValue / 2;

    static readonly int workers = Math.Min(Environment.ProcessorCount, 8) - 1;

    int count;
    int next = NotStarted;
    int finished;
    Exception? failure;

    public void Start(int count)
    {
        this.count = count;
        finished = 0;
        Volatile.Write(ref next, 0);
        for (var i = Math.Min(workers, count); i > 0; i--) ThreadPool.UnsafeQueueUserWorkItem(this, preferLocal: false);
    }

    /// <summary>Takes part in the loop, and returns when it has ended. Throws what the loop has thrown.</summary>
    public void Join()
    {
        Work();
        for (var wait = new SpinWait(); Volatile.Read(ref finished) < count;) wait.SpinOnce(sleep1Threshold: -1);
        next = NotStarted;   // a worker that starts only now finds nothing to do
        if (Interlocked.Exchange(ref failure, null) is { } exception) ExceptionDispatchInfo.Throw(exception);
    }

    void IThreadPoolWorkItem.Execute() => Work();

    void Work()
    {
        for (var i = Interlocked.Increment(ref next) - 1; i < NotStarted && i < count; i = Interlocked.Increment(ref next) - 1)
        {
            try { body(i); }
            catch (Exception e) { failure = e; }
            finally { Interlocked.Increment(ref finished); }
        }
    }
}
