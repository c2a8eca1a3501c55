namespace Tovix.App;

/// <summary>A line cannot be done. The message says what is wrong with it, and goes to whoever sent the line.</summary>
sealed class LineException(string message) : Exception(message);
