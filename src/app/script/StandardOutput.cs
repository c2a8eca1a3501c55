using System.Runtime.InteropServices;
using System.Text;

namespace Tovix.App;

/// <summary>Answers, and nothing else. They go out once a frame.</summary>
sealed class StandardOutput
{
    readonly StreamWriter writer = new(Console.OpenStandardOutput(), new UTF8Encoding(false), 1 << 16) { NewLine = "\n" };

    /// <summary>Nobody reads any more.</summary>
    public bool Closed { get; private set; }

    public StandardOutput() => Console.SetOut(Console.Error);   // whoever prints by mistake must not break an answer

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

    // The console's stream keeps a broken pipe to itself.
    static bool ReaderIsGone()
    {
        const short Error = 8;
        if (OperatingSystem.IsWindows()) return false;
        var output = new Descriptor { Number = 1 };
        return poll(ref output, 1, 0) > 0 && (output.Happened & Error) != 0;
    }

    struct Descriptor
    {
        public int Number;
        public short Wanted, Happened;
    }

    [DllImport("libc")] static extern int poll(ref Descriptor descriptors, nuint count, int timeoutMs);
}
