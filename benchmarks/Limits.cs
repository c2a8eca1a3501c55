namespace Tovix.Benchmarks;

/// <summary>Prints values that have a goal of their own, instead of being compared with a baseline.</summary>
static class Limits
{
    public static void PrintTitle(string title) => Console.WriteLine($"\n{title}\n  {"",-44}{"",10}{"goal",8}");

    public static void PrintRow(string name, double value, double? goal = null) =>
        Console.WriteLine($"  {name,-44}{value,10:F1}{goal,8:F0}{(value > goal ? "  missed" : "")}".TrimEnd());
}
