namespace Tovix.Platform;

public static class Input
{
    internal static void Take() { }
}
