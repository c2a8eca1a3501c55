namespace Tovix.Platform;

/// <summary>
/// Writes lines unchanged to standard error and to log.txt in the data folder, which several programs may share. Thread-safe.
/// Both are written in the background. What cannot be written is lost, and disturbs nobody.
/// </summary>
public static class Log
{
    const int RecentLines = 1000;
    const int RepeatMs = 1000;
    const int MaxFileBytes = 1 << 20;
    const int MaxUnreadBytes = 1 << 20;
    const int ReaderPatienceMs = 1000;
    const int ErrorPatienceMs = 100;

    static readonly Lock gate = new();
    static readonly Queue<LogLine> recent = new();
    static readonly Dictionary<string, int> repeats = [];   // of exceptions, since they were last written
    static readonly BackgroundWriter standardError = new(Console.OpenStandardError(), "Standard error");
    static readonly BackgroundWriter logFile = new(AppendToFile, "Log file");
    static FileStream? file;
    static string filePath = "";
    static bool isUnread;   // nobody reads standard error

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

    /// <summary>Writes the pending repeat counts, and waits until everything is written.</summary>
    public static void Flush()
    {
        lock (gate)
        {
            foreach (var key in repeats.Keys.ToArray()) WriteCount(key);
            repeats.Clear();
        }
        logFile.Flush(ReaderPatienceMs);
        standardError.Flush(ReaderPatienceMs);
    }

    /// <summary>Writes a line only to standard error. Use it for what happens before there is a log file.</summary>
    public static void Print(string line) => standardError.Write(line + "\n");

    static bool IsNew(string text, Exception exception)
    {
        var key = $"{text}: {exception.GetType().Name}";
        lock (gate)
        {
            if (!repeats.TryAdd(key, 0))
            {
                repeats[key]++;
                return false;
            }
        }
        _ = WriteCounts(key);
        return true;
    }

    static async Task WriteCounts(string key)
    {
        do await Task.Delay(RepeatMs);
        while (WriteCount(key));
    }

    /// <summary>Returns false if the exception has not been repeated. It is written in full when it comes again.</summary>
    static bool WriteCount(string key)
    {
        lock (gate)
        {
            if (!repeats.Remove(key, out var count) || count == 0) return false;
            repeats[key] = 0;
            Write(LogKind.Error, $"{key}, {count} more times");
            return true;
        }
    }

    static void Write(LogKind kind, string text)
    {
        lock (gate)
        {
            recent.Enqueue(new(kind, text));
            if (recent.Count > RecentLines) recent.Dequeue();
            logFile.Write(text + "\n");
            if (standardError.UnwrittenBytes < MaxUnreadBytes) Print(text);
            if (kind != LogKind.Error) return;
            // An error appears before what follows it, such as an answer to the host or the end of the program.
            logFile.Flush(ErrorPatienceMs);
            if (!isUnread || standardError.UnwrittenBytes == 0) isUnread = !standardError.Flush(ErrorPatienceMs);
        }
    }

    static void AppendToFile(ReadOnlySpan<byte> bytes)
    {
        if (OpenFile() is not { } log) return;
        log.Seek(0, SeekOrigin.End);
        log.Write(bytes);
    }

    // Nothing is overwritten: another program may be writing to the file, and the last run may have ended with an error. A full file is
    // renamed, which does not disturb a program that has it open.
    static FileStream? OpenFile()
    {
        var path = Path.Combine(Paths.Data, "log.txt");
        if (path == filePath && !(file?.Length > MaxFileBytes)) return file;
        filePath = path;
        file?.Dispose();
        file = null;
        var isFull = new FileInfo(path) is { Exists: true, Length: > MaxFileBytes };
        if (isFull) File.Move(path, Path.Combine(Paths.Data, "log-old.txt"), overwrite: true);
        return file = SharedFile.OpenForAppending(path);
    }
}
