namespace Tovix.App;

/// <summary>A script line is invalid or has failed. The message is sent back to the line's sender.</summary>
sealed class LineException(string message) : Exception(message);
