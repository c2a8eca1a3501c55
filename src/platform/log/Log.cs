using System.Text;

namespace Tovix.Platform;

/// <summary>
/// Lines for standard error and log.txt in the data folder, exactly as given. Any thread may write.
/// Lines are buffered for a moment; an error brings out everything at once.
/// </summary>
public static class Log
{
    const int Kept = 1000;
    const int BufferedMs = 250, BufferedChars = 1 << 16, RepeatMs = 1000;

    static readonly Lock gate = new();
    static readonly Queue<LogLine> recent = new();
    static readonly StringBuilder unwritten = new();
    static readonly Dictionary<string, Repeat> repeats = [];
    static readonly Stream standardError = Console.OpenStandardError();
    static readonly Timer timer = new(static _ => Tick());
    static FileStream? file;
    static string filePath = "";
    static bool timerRuns;

    sealed class Repeat
    {
        public long Since = Environment.TickCount64;
        public int Count;
    }

    static Log() => AppDomain.CurrentDomain.ProcessExit += static (_, _) => Flush();

    /// <summary>The last thousand lines, oldest first.</summary>
    public static IReadOnlyList<LogLine> Recent
    {
        get { lock (gate) return recent.ToArray(); }
    }

    /// <summary>Raised for every error, suppressed repeats included, on the thread that logged it.</summary>
    public static event Action<string, Exception?>? ErrorLogged;

    public static void Info(string text) => Write(LogKind.Info, text);
    public static void Warn(string text) => Write(LogKind.Warning, text);

    /// <summary>The same exception under the same text is written once, then counted, with one line a second.</summary>
    public static void Error(string text, Exception? exception = null)
    {
        ErrorLogged?.Invoke(text, exception);
        if (exception == null) Write(LogKind.Error, text);
        else if (IsNew(text, exception)) Write(LogKind.Error, IsFromOutside(exception) ? $"{text}: {exception.Message}" : $"{text}\n{exception}");
    }

    // A damaged or missing file is no fault of a line of ours: where it was noticed helps nobody.
    static bool IsFromOutside(Exception e) => e is IOException or InvalidDataException;

    /// <summary>Brings out everything, the counts of repeated exceptions too.</summary>
    public static void Flush()
    {
        lock (gate)
        {
            WriteCounts(olderThanMs: 0);
            Drain();
        }
    }

    static bool IsNew(string text, Exception exception)
    {
        var key = $"{text}: {exception.GetType().Name}";
        lock (gate)
        {
            if (repeats.TryGetValue(key, out var repeat))
            {
                repeat.Count++;
                return false;
            }
            repeats[key] = new();
            StartTimer();
            return true;
        }
    }

    static void Write(LogKind kind, string text)
    {
        lock (gate)
        {
            Append(kind, text);
            if (kind == LogKind.Error || unwritten.Length > BufferedChars) Drain();
            else StartTimer();
        }
    }

    static void Append(LogKind kind, string text)
    {
        recent.Enqueue(new(kind, text));
        if (recent.Count > Kept) recent.Dequeue();
        unwritten.Append(text).Append('\n');
    }

    static void StartTimer()
    {
        if (timerRuns) return;
        timerRuns = timer.Change(BufferedMs, Timeout.Infinite);
    }

    static void Tick()
    {
        lock (gate)
        {
            timerRuns = false;
            WriteCounts(RepeatMs);
            Drain();
            if (repeats.Count > 0) StartTimer();
        }
    }

    static void WriteCounts(int olderThanMs)
    {
        var now = Environment.TickCount64;
        foreach (var (key, repeat) in repeats)
        {
            if (now - repeat.Since < olderThanMs) continue;
            if (repeat.Count == 0) repeats.Remove(key);
            else Append(LogKind.Error, $"{key}, {repeat.Count} more times");
            (repeat.Since, repeat.Count) = (now, 0);
        }
    }

    static void Drain()
    {
        if (unwritten.Length == 0) return;
        var bytes = Encoding.UTF8.GetBytes(unwritten.ToString());
        unwritten.Clear();
        Put(standardError, bytes);
        if (File() is { } log) Put(log, bytes);
    }

    static FileStream? File()
    {
        var path = Path.Combine(Paths.Data, "log.txt");
        if (path == filePath) return file;
        filePath = path;
        file?.Dispose();
        try { file = new(path, FileMode.Create, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { file = null; }
        return file;
    }

    // A reader that went away, or a full disk, must not take the program with it.
    static void Put(Stream stream, byte[] bytes)
    {
        try
        {
            stream.Write(bytes);
            stream.Flush();
        }
        catch (Exception e) when (e is IOException or ObjectDisposedException) { }
    }
}
