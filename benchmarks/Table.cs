/*
 * Runs a set of cases, prints the median and best time of each, and compares its median with that
 * of the first case. Print calls Cases only when the table is wanted, then lets Measure add a few
 * samples per case in every round, so a slow spell is spread over the rows.
 */
using System.Diagnostics;

namespace Tovix.Benchmarks;

/// <summary>Times the cases in alternating rounds, so that other load on the machine affects them alike.</summary>
/// <param name="Cases">The first case is the baseline.</param>
sealed record Table(string Title, Func<Case[]> Cases)
{
    const int Rounds = 8;

    public string RatioName { get; init; } = "ratio";
    public int WarmUpRuns { get; init; } = 2;
    public int TimedRuns { get; init; } = 6;

    /// <summary>Measures the baseline and the selected rows.</summary>
    public void Print(Func<string, bool> isSelected)
    {
        var all = Cases();
        // The baseline stays whatever the selection says, because each ratio is divided by its
        // median.
        Case[] cases = [all[0], .. all.Skip(1).Where(row => isSelected(row.Name))];
        var timesMs = Array.ConvertAll(cases, static _ => new List<double>());
        for (var round = 0; round < Rounds; round++)
            foreach (var (index, row) in cases.Index()) Measure(row, timesMs[index]);

        Console.WriteLine($"\n{Title}\n  {"",-44}{"median ms",10}{"best ms",10}{RatioName,8}{"goal",8}");
        foreach (var (row, times) in cases.Zip(timesMs))
        {
            var ratio = Median(times) / Median(timesMs[0]);
            var verdict = ratio > row.Goal ? "  missed" : "";
            Console.WriteLine($"  {row.Name,-44}{Median(times),10:F2}{times.Min(),10:F2}{ratio,8:F2}{row.Goal,8}{verdict}".TrimEnd());
        }
    }

    void Measure(Case row, List<double> timesMs)
    {
        // Runs once per round, outside the timing; later runs of the round start from what the
        // previous run left.
        row.Prepare?.Invoke();
        for (var i = 0; i < WarmUpRuns; i++) row.Run();
        for (var i = 0; i < TimedRuns; i++)
        {
            var start = Stopwatch.GetTimestamp();
            row.Run();
            timesMs.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
    }

    /// <summary>
    /// With the default 8 rounds of 6 runs there are 48 values, and index 24 is the upper of the
    /// two middle ones.
    /// </summary>
    static double Median(List<double> values) => values.Order().ElementAt(values.Count / 2);
}
