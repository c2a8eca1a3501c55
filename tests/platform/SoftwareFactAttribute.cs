using Xunit;

namespace Tovix.Platform.Tests;

/// <summary>A test of the lower qualities that a software renderer needs while something moves.</summary>
public sealed class SoftwareFactAttribute : FactAttribute
{
    public SoftwareFactAttribute() => Skip = Setup.HasCard ? "A graphics card draws every picture at full quality" : null;
}
