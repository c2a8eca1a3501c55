namespace Tovix.Platform;

/// <summary>Chooses how fine moving pictures are, by the time that the last ones took.</summary>
sealed class QualitySteps(bool software)
{
    const double TooSlow = 25, Quick = 8;   // ms

    static readonly Quality[] steps = [Quality.Card, Quality.Moving, Quality.Moving with { AllAbove = 1000 }, Quality.Moving with { AllAbove = 1000, Scale = 2 / 3f }];
    static readonly string[] softwareNames = ["llvmpipe", "softpipe", "SwiftShader", "Basic Render", "GDI Generic", "Software"];

    readonly double[] times = new double[20], sorted = new double[20];
    int count, step = software ? 1 : 0;

    public Quality Moving => steps[step];

    /// <summary>For pictures that rest or are asked for.</summary>
    public Quality Still { get; } = software ? Quality.Still : Quality.Card;

    public static bool IsSoftware(string renderer) => Array.Exists(softwareNames, name => renderer.Contains(name, StringComparison.OrdinalIgnoreCase));

    /// <summary>A moving frame took this long. Twenty of them decide, by their median, so that one hiccup changes nothing.</summary>
    public void Took(double milliseconds)
    {
        times[count++] = milliseconds;
        if (count < times.Length) return;
        count = 0;
        times.CopyTo(sorted, 0);
        Array.Sort(sorted);
        var median = sorted[sorted.Length / 2];
        if (median > TooSlow && step < steps.Length - 1) step++;
        // In software the finest step belongs to the still picture: moving ones would fall back from it for ever.
        else if (median < Quick && step > (software ? 1 : 0)) step--;
    }
}
