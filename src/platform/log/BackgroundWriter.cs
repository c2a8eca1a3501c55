using System.Text;

namespace Tovix.Platform;

/// <summary>
/// Writes text to a stream in order, on a thread of its own. Nobody has to wait for a reader that does not read, and a full disk or a
/// closed stream ends nothing.
/// </summary>
public sealed class BackgroundWriter
{
    const int PieceBytes = 1 << 14;

    readonly object gate = new();
    readonly Queue<byte[]> queue = [];
    long unwrittenBytes;
    volatile bool hasFailed;

    public BackgroundWriter(Stream stream, string name) : this(stream.Write, name) { }

    internal BackgroundWriter(Action<ReadOnlySpan<byte>> write, string name) =>
        new Thread(() => WriteAll(write)) { IsBackground = true, Name = name }.Start();

    public long UnwrittenBytes => Interlocked.Read(ref unwrittenBytes);

    /// <summary>Some text could not be written.</summary>
    public bool HasFailed => hasFailed;

    public void Write(string text)
    {
        var bytes = Encoding.UTF8.GetBytes(text);
        Interlocked.Add(ref unwrittenBytes, bytes.Length);
        lock (gate)
        {
            queue.Enqueue(bytes);
            Monitor.Pulse(gate);
        }
    }

    /// <summary>Waits until everything is written. Returns false if the reader takes nothing for the given time.</summary>
    public bool Flush(int patienceMs)
    {
        for (var left = UnwrittenBytes; left > 0; left = UnwrittenBytes)
            if (!SpinWait.SpinUntil(() => UnwrittenBytes < left, patienceMs)) return false;
        return true;
    }

    void WriteAll(Action<ReadOnlySpan<byte>> write)
    {
        while (true)
        {
            var bytes = Take();
            for (var start = 0; start < bytes.Length; start += PieceBytes)   // in pieces, by which Flush sees that the reader is reading
            {
                var piece = bytes.AsSpan(start, Math.Min(PieceBytes, bytes.Length - start));
                try { write(piece); }
                catch (Exception) { hasFailed = true; }
                Interlocked.Add(ref unwrittenBytes, -piece.Length);
            }
        }
    }

    byte[] Take()
    {
        lock (gate)
        {
            if (queue.Count == 0) queue.TrimExcess();   // it may have been long
            while (queue.Count == 0) Monitor.Wait(gate);
            return queue.Dequeue();
        }
    }
}
