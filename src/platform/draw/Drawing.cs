namespace Tovix.Platform;

public static class Drawing
{
    /// <summary>Draws what has changed; true when the frame is a still picture.</summary>
    internal static bool Draw() => true;
}
