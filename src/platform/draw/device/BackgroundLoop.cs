using System.Runtime.ExceptionServices;

namespace Tovix.Platform;

/// <summary>Runs a loop on several threads while the caller goes on. Unlike <see cref="Parallel"/> it allocates nothing.</summary>
sealed class BackgroundLoop(Action<int> body) : IThreadPoolWorkItem
{
    static readonly int workers = Math.Min(Environment.ProcessorCount, 8) - 1;

    // The count in the upper half and the next index in the lower. A worker that is late takes both at once, so it cannot take an index of
    // one loop for one of the next.
    long progress;
    int count;
    int finished;
    Exception? failure;

    public void Start(int count)
    {
        this.count = count;
        finished = 0;
        Volatile.Write(ref progress, (long)count << 32);
        for (var i = Math.Min(workers, count); i > 0; i--) ThreadPool.UnsafeQueueUserWorkItem(this, preferLocal: false);
    }

    /// <summary>Takes part in the loop, and returns when it has ended. Throws what the loop has thrown.</summary>
    public void Join()
    {
        Work();
        for (var wait = new SpinWait(); Volatile.Read(ref finished) < count;) wait.SpinOnce(sleep1Threshold: -1);
        if (Interlocked.Exchange(ref failure, null) is { } exception) ExceptionDispatchInfo.Throw(exception);
    }

    void IThreadPoolWorkItem.Execute() => Work();

    void Work()
    {
        while (true)
        {
            var taken = Interlocked.Increment(ref progress) - 1;
            var i = (int)taken;
            if (i >= taken >> 32) return;
            try { body(i); }
            catch (Exception e) { failure = e; }
            finally { Interlocked.Increment(ref finished); }
        }
    }
}
