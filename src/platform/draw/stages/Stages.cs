namespace Tovix.Platform;

/// <summary>Counts and times the runs of each render stage, for tests and profiling.</summary>
public static class Stages
{
    static readonly Dictionary<string, (int Runs, double Milliseconds)> all = [];

    public static IReadOnlyDictionary<string, (int Runs, double Milliseconds)> All => all;

    public static int Runs(string stage) => all.GetValueOrDefault(stage).Runs;

    public static void Reset() => all.Clear();

    internal static void Count(string stage, double milliseconds = 0)
    {
        var (runs, before) = all.GetValueOrDefault(stage);
        all[stage] = (runs + 1, before + milliseconds);
    }
}
