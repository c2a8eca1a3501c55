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
    public void Flush() => Try(writer.Flush);

    void Try(Action write)
    {
        if (Closed) return;
        try { write(); }
        catch (IOException) { Closed = true; }
    }
}
