namespace RuruzAdi;

public enum LOG_TYPE { ALL, ERROR, NONE }

/// <summary>Logging filtered by a global level.</summary>
public static class LogTools
{
    public static LOG_TYPE level { get; set; } = LOG_TYPE.ALL;

    public static void Log(string text)
    {
        if (level == LOG_TYPE.ALL) Tovix.Platform.Log.Info(text);
    }

    public static void Show(string text) => Log(text);

    public static void LogError(string text) => LogError(null, text);

    public static void LogError(Exception? exception, string text)
    {
        if (level is LOG_TYPE.ALL or LOG_TYPE.ERROR) Tovix.Platform.Log.Error(text, exception);
    }

    /// <summary>Runs the action. An exception goes no further; it is logged as a plain line, not as an error.</summary>
    public static void ShowError(Action? action)
    {
        try { action?.Invoke(); }
        catch (Exception e)
        {
            if (level is LOG_TYPE.ALL or LOG_TYPE.ERROR) Tovix.Platform.Log.Info($"{e.Message}\n{e.StackTrace}");
        }
    }
}
