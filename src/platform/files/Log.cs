/*
 * Writes messages to standard error, without marking their level; Error appends the exception, if
 * given, on a new line.
 */
namespace Tovix.Platform;

public static class Log
{
    public static void Info(string text) => Console.Error.WriteLine(text);
    public static void Warn(string text) => Console.Error.WriteLine(text);
    public static void Error(string text, Exception? exception = null) => Console.Error.WriteLine(exception == null ? text : $"{text}\n{exception}");
}
