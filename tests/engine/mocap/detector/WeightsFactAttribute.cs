using RuruzAdi;
using Xunit;

namespace Tovix.Tests;

/// <summary>A test that is skipped if the build could not get the weights of the networks.</summary>
public sealed class WeightsFactAttribute : FactAttribute
{
    public WeightsFactAttribute()
    {
        if (!IsPresent("body") || !IsPresent("face")) Skip = "The build could not get the weights of the networks";

        static bool IsPresent(string name) => Directory.Exists(Path.Combine(NetworkFinder.ShippedWeights, name));
    }
}
