using System.Diagnostics;

namespace Tovix.Benchmarks;

/// <summary>Times the cases in alternating rounds, so that other load on the machine affects them alike.</summary>
static class Table
{
    const int Rounds = 8;
    const int WarmUpRuns = 2;
    const int TimedRuns = 6;

    public static void Print(string title, Case[] cases)
    {
        var timesMs = Array.ConvertAll(cases, static _ => new List<double>());
        for (var round = 0; round < Rounds; round++)
            foreach (var (index, row) in cases.Index()) Measure(row, timesMs[index]);

        Console.WriteLine($"\n{title}\n  {"",-44}{"median ms",10}{"best ms",10}{"ratio",8}");
        foreach (var (row, times) in cases.Zip(timesMs))
            Console.WriteLine($"  {row.Name,-44}{Median(times),10:F1}{times.Min(),10:F1}{Median(times) / Median(timesMs[0]),8:F2}");
    }

    static void Measure(Case row, List<double> timesMs)
    {
        row.Prepare?.Invoke();
        for (var i = 0; i < WarmUpRuns; i++) row.Run();
        for (var i = 0; i < TimedRuns; i++)
        {
            var start = Stopwatch.GetTimestamp();
            row.Run();
            timesMs.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
    }

    static double Median(List<double> values) => values.Order().ElementAt(values.Count / 2);
}
