namespace Tovix.Platform;

public static class UiEvents
{
    internal static void Deliver() { }
}
