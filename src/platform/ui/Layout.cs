/*
 * Declares the static method Run, which has an empty body.
 */
namespace Tovix.Platform;

public static class Layout
{
    internal static void Run() { }
}
