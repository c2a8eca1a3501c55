using Tovix.Platform;

namespace Tovix.App;

/// <summary>Standard output, reserved for replies.</summary>
sealed class StandardOutput
{
    const long MaxUnreadBytes = 64 << 20;

    bool hasWarned;
    readonly BackgroundWriter writer = new(Console.OpenStandardOutput(), "Standard output");

    // Stray console output must not corrupt a reply.
    public StandardOutput() => Console.SetOut(TextWriter.Null);

    /// <summary>The reader has closed its end of the pipe, or the disk is full.</summary>
    public bool Closed => writer.HasFailed || OutputPipe.IsBroken;

    /// <summary>So many replies are unread that their sender should get no more of them.</summary>
    public bool IsCongested => writer.UnwrittenBytes > MaxUnreadBytes;

    /// <summary>Once an answer could not be written, the next ones are dropped, so that no line is cut in its middle.</summary>
    public void Print(string line)
    {
        if (!writer.HasFailed) writer.Write(line + "\n");
        else if (!hasWarned) Log.Warn("The answers cannot be written any more, perhaps because the disk is full: going on without them");
        hasWarned = writer.HasFailed;
    }

    /// <summary>Waits for the reader, but only as long as it goes on reading.</summary>
    public void Finish(int patienceMs)
    {
        if (!Closed && !writer.Flush(patienceMs)) Log.Warn($"Nobody reads the last {writer.UnwrittenBytes} bytes of the answers");
    }
}
