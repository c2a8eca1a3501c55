/*
 * Pairs a text kept in Log.Recent with its severity.
 */
namespace Tovix.Platform;

public enum LogKind { Info, Warning, Error }

public readonly record struct LogLine(LogKind Kind, string Text)
{
    /// <summary>
    /// Replaces the record's default output, which includes member names.
    /// </summary>
    public override string ToString() => Text;
}
