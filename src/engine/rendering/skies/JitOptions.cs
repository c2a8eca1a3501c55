using System.Runtime.CompilerServices;

namespace Tovix3.Skies;

static class JitOptions
{
    /// <summary>
    /// For methods that run millions of times per sky. It bypasses tiered compilation, because the first sky would otherwise be
    /// finished, slowly, before the optimized code is ready.
    /// </summary>
    public const MethodImplOptions Hot = MethodImplOptions.AggressiveOptimization;
}
