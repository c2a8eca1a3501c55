using System.Runtime.CompilerServices;
using Tovix.Platform;
using Tovix.Platform.Tests;

namespace Zarn.Tests;

static class FixedQuality
{
    /// <summary>On a busy machine the renderer would lower its resolution, and the tests that count pixels would fail.</summary>
    [ModuleInitializer]
    internal static void Pin() => Quality.Fixed = Setup.HasCard ? Quality.Card : Quality.Moving;
}
