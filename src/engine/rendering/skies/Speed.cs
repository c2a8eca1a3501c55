using System.Runtime.CompilerServices;

namespace Tovix3.Skies;

static class Speed
{
    /// <summary>
    /// For all that runs a million times a sky: compiled in full at once. The runtime would otherwise begin with slow code, and the
    /// first sky, which everybody waits for, would be done before the fast code is there.
    /// </summary>
    public const MethodImplOptions Hot = MethodImplOptions.AggressiveOptimization;
}
