namespace Tovix.Platform;

/// <summary>Adapts the quality used during motion to the measured frame times.</summary>
sealed class QualitySteps(bool software)
{
    const double SlowFrameMs = 25;
    const double FastFrameMs = 8;

    static readonly Quality[] steps =
    [
        Quality.Card,
        Quality.Moving,
        Quality.Moving with { AllAbove = 1000 },
        Quality.Moving with { AllAbove = 1000, Scale = 2 / 3f },
    ];
    static readonly string[] softwareNames = ["llvmpipe", "softpipe", "SwiftShader", "Basic Render", "GDI Generic", "Software"];

    readonly double[] times = new double[20];
    readonly double[] sorted = new double[20];
    int count;
    int step = software ? 1 : 0;

    public Quality Moving => steps[step];

    /// <summary>The quality for a scene at rest and for captures.</summary>
    public Quality Still { get; } = software ? Quality.Still : Quality.Card;

    public static bool IsSoftware(string renderer) =>
        Array.Exists(softwareNames, name => renderer.Contains(name, StringComparison.OrdinalIgnoreCase));

    /// <summary>Records a frame time. The median of twenty frames decides, so a single slow frame changes nothing.</summary>
    public void AddFrameTime(double milliseconds)
    {
        times[count++] = milliseconds;
        if (count < times.Length) return;
        count = 0;
        times.CopyTo(sorted, 0);
        Array.Sort(sorted);
        var median = sorted[sorted.Length / 2];
        if (median > SlowFrameMs && step < steps.Length - 1) step++;
        // A software renderer never steps up to the top level, which would be too slow and make the quality oscillate.
        else if (median < FastFrameMs && step > (software ? 1 : 0)) step--;
    }
}
