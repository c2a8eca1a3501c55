/*
 * Checks that a BackgroundWriter neither blocks its callers nor loses the order of their text, and
 * that a failed write costs only its own text. Pipe blocks or fails on demand, and Flush is how
 * the tests wait for the writer.
 */
using System.Text;
using Xunit;

namespace Tovix.Platform.Tests;

public sealed class BackgroundWriterTests
{
    /// <summary>A stream whose reader can pause, or whose disk can be full.</summary>
    sealed class Pipe : MemoryStream
    {
        public ManualResetEventSlim Reading { get; } = new(initialState: true);
        public bool IsFull { get; set; }

        public override void Write(ReadOnlySpan<byte> bytes)
        {
            // Holds up whichever thread writes until the test sets the event.
            Reading.Wait();
            if (IsFull) throw new UnauthorizedAccessException();
            base.Write(bytes);
        }
    }

    [Fact]
    public void A_reader_that_pauses_delays_nobody_and_gets_everything_in_order()
    {
        using var pipe = new Pipe();
        var writer = new BackgroundWriter(pipe, "Test");
        pipe.Reading.Reset();
        var text = string.Concat(Enumerable.Range(0, 20_000).Select(static i => $"第 {i} 行\n"));
        // The range drops the empty piece after the last line break.
        foreach (var line in text.Split('\n')[..^1]) writer.Write(line + "\n");
        // The pipe is still blocked, so Flush must give up after 50 ms and say so.
        Assert.False(writer.Flush(patienceMs: 50));
        pipe.Reading.Set();
        Assert.True(writer.Flush(patienceMs: 10_000));
        Assert.Equal(text, Encoding.UTF8.GetString(pipe.ToArray()));
    }

    [Fact]
    public void Text_that_cannot_be_written_is_lost_and_what_follows_is_not()
    {
        using var pipe = new Pipe { IsFull = true };
        var writer = new BackgroundWriter(pipe, "Test");
        writer.Write("lost");
        // Flush succeeds although the text is lost, since nothing is waiting any more. It must
        // come before IsFull is cleared, or "lost" might still be written.
        Assert.True(writer.Flush(patienceMs: 10_000));
        Assert.True(writer.HasFailed);
        pipe.IsFull = false;
        writer.Write("kept");
        Assert.True(writer.Flush(patienceMs: 10_000));
        Assert.Equal("kept", Encoding.UTF8.GetString(pipe.ToArray()));
    }
}
