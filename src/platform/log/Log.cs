using System.Text;

namespace Tovix.Platform;

/// <summary>
/// Writes lines unchanged to standard error and to log.txt in the data folder, which several programs may share. Thread-safe.
/// Output is buffered briefly; an error flushes it at once. What cannot be written is lost, and disturbs nobody.
/// </summary>
public static class Log
{
    const int RecentLines = 1000;
    const int BufferedMs = 250;
    const int BufferedChars = 1 << 16;
    const int RepeatMs = 1000;
    const int MaxFileBytes = 1 << 20;
    const int MaxUnreadBytes = 1 << 20;
    const int ReaderPatienceMs = 1000;
    const int ErrorPatienceMs = 100;

    static readonly Lock gate = new();
    static readonly Queue<LogLine> recent = new();
    static readonly StringBuilder unwritten = new();
    static readonly Dictionary<string, Repeat> repeats = [];
    static readonly BackgroundWriter standardError = new(Console.OpenStandardError(), "Standard error");
    static readonly Timer timer = new(static _ => Tick());
    static FileStream? file;
    static string filePath = "";
    static bool isTimerRunning;
    static bool isUnread;   // nobody reads standard error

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
    /// <summary>Raised for every warning, on the thread that logged it.</summary>
    public static event Action<string>? WarningLogged;

    public static void Info(string text) => Write(LogKind.Info, text);

    public static void Warn(string text)
    {
        WarningLogged?.Invoke(text);
        Write(LogKind.Warning, text);
    }

    /// <summary>An exception repeated with the same text is written once; repeats are counted and reported once per second.</summary>
    public static void Error(string text, Exception? exception = null)
    {
        ErrorLogged?.Invoke(text, exception);
        if (exception == null) Write(LogKind.Error, text);
        else if (IsNew(text, exception))
            Write(LogKind.Error, IsFileError(exception) ? $"{text}: {exception.Message}" : $"{text}\n{exception}");
    }

    // A damaged or missing file is not a bug in the program, so its stack trace would only be noise. The namespace is compared because a
    // message that cannot be parsed is an IOException, too, wherever that happens.
    static bool IsFileError(Exception e) => e.GetType().Namespace == "System.IO";

    /// <summary>Writes all buffered lines and the pending repeat counts.</summary>
    public static void Flush()
    {
        lock (gate)
        {
            WriteCounts(olderThanMs: 0);
            WriteBuffer();
        }
        standardError.Flush(ReaderPatienceMs);
    }

    /// <summary>Writes a line only to standard error. Use it for what happens before there is a log file.</summary>
    public static void Print(string line) => standardError.Write(line + "\n");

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
            if (kind == LogKind.Error || unwritten.Length > BufferedChars) WriteBuffer();
            else StartTimer();
            // An error appears before what follows it, such as an answer to the host or the end of the program.
            if (kind == LogKind.Error && !(isUnread && standardError.UnwrittenBytes > 0))
                isUnread = !standardError.Flush(ErrorPatienceMs);
        }
    }

    static void Append(LogKind kind, string text)
    {
        recent.Enqueue(new(kind, text));
        if (recent.Count > RecentLines) recent.Dequeue();
        unwritten.Append(text).Append('\n');
    }

    static void StartTimer()
    {
        if (isTimerRunning) return;
        isTimerRunning = timer.Change(BufferedMs, Timeout.Infinite);
    }

    static void Tick()
    {
        lock (gate)
        {
            isTimerRunning = false;
            WriteCounts(RepeatMs);
            WriteBuffer();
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
            repeat.Since = now;
            repeat.Count = 0;
        }
    }

    static void WriteBuffer()
    {
        if (unwritten.Length == 0) return;
        var text = unwritten.ToString();
        unwritten.Clear();
        if (standardError.UnwrittenBytes < MaxUnreadBytes) standardError.Write(text);
        try
        {
            if (OpenFile() is not { } log) return;
            log.Seek(0, SeekOrigin.End);
            log.Write(Encoding.UTF8.GetBytes(text));
            log.Flush();
        }
        catch (Exception) { }
    }

    // Nothing is overwritten: another program may be writing to the file, and the last run may have ended with an error. A full file is
    // renamed, which does not disturb a program that has it open.
    static FileStream? OpenFile()
    {
        var path = Path.Combine(Paths.Data, "log.txt");
        if (path == filePath) return file;
        filePath = path;
        file?.Dispose();
        file = null;
        var isFull = new FileInfo(path) is { Exists: true, Length: > MaxFileBytes };
        if (isFull) File.Move(path, Path.Combine(Paths.Data, "log-old.txt"), overwrite: true);
        return file = SharedFile.OpenForAppending(path);
    }
}
