using System.Runtime.InteropServices;
using System.Text;

namespace Tovix.App;

/// <summary>Standard output, reserved for replies and flushed once per frame.</summary>
sealed class StandardOutput
{
    readonly StreamWriter writer = new(Console.OpenStandardOutput(), new UTF8Encoding(false), 1 << 14) { NewLine = "\n" };

    /// <summary>The reader has closed its end of the pipe.</summary>
    public bool Closed { get; private set; }

    // Stray console output must not corrupt a reply. Not Console.Error, which takes 5 ms to find the terminal's encoding.
    public StandardOutput() => Console.SetOut(new StreamWriter(Console.OpenStandardError()) { AutoFlush = true });

    public void Print(string line) => Try(() => writer.WriteLine(line));

    public void Flush()
    {
        Try(writer.Flush);
        Closed |= ReaderIsGone();
    }

    void Try(Action write)
    {
        if (Closed) return;
        try { write(); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Closed = true; }
    }

    // The console stream ignores a broken pipe, so ask the operating system.
    static bool ReaderIsGone()
    {
        const short Error = 8;
        if (OperatingSystem.IsWindows()) return false;
        var output = new Descriptor { Number = 1 };
        return poll(ref output, 1, 0) > 0 && (output.ReturnedEvents & Error) != 0;
    }

    struct Descriptor
    {
        public int Number;
        public short RequestedEvents;
        public short ReturnedEvents;
    }

    [DllImport("libc")] static extern int poll(ref Descriptor descriptors, nuint count, int timeoutMs);
}
