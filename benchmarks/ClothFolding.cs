using System.Diagnostics;
using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <summary>What it takes to fold the clothes of one figure, on a thread in the background.</summary>
static class ClothFolding
{
    public const string Title = "Folding the clothes of a figure";
    const double GoalMs = 100;
    const int Runs = 20;

    public static void Print()
    {
        BenchScenes.ChairsAndFigures(chairs: 0, figures: 1);
        var figure = SceneObject.All<FoldingClothes>().Single();
        var pose = new DressedPose(figure.Clothes, figure.Skin!, figure.Transform.WorldToLocal);
        for (var i = 0; i < Runs; i++) pose.Fold();   // The first runs compile the code.
        var times = new List<double>();
        for (var i = 0; i < Runs; i++)
        {
            var start = Stopwatch.GetTimestamp();
            pose.Fold();
            times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
        }
        Limits.PrintTitle(Title);
        Limits.PrintRow("milliseconds", times.Order().ElementAt(Runs / 2), GoalMs);
    }
}
