/*
 * Times DressedPose.Fold for one figure on the calling thread, then once for a crowd through
 * Parallel.ForEach, and prints both against their goals. CopyPoses replaces the scene and builds
 * one pose for each FoldingClothes it finds there. The single figure has to come first, because
 * its warm-up folds also serve the crowd, which is folded only once.
 */
using System.Diagnostics;
using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <summary>What it takes to fold the clothes of one figure on one thread, and those of a crowd on all processors.</summary>
static class ClothFolding
{
    public const string Title = "Folding the clothes of a figure";
    const double GoalMs = 100;
    const int Crowd = 20;
    const double CrowdGoalMs = 3000;
    const int Runs = 20;

    public static void Print()
    {
        var pose = CopyPoses(figures: 1)[0];
        for (var i = 0; i < Runs; i++) pose.Fold();   // The first runs compile the code.
        var times = new List<double>();
        for (var i = 0; i < Runs; i++) times.Add(MillisecondsOf(() => pose.Fold()));
        Limits.PrintTitle(Title);
        // Of 20 sorted times, index 10 is the 11th smallest, so one slow run does not shift the
        // result.
        Limits.PrintRow("milliseconds", times.Order().ElementAt(Runs / 2), GoalMs);
        var crowd = CopyPoses(Crowd);
        var crowdMs = MillisecondsOf(() => Parallel.ForEach(crowd, static pose => pose.Fold()));
        Limits.PrintRow($"milliseconds for {Crowd} figures", crowdMs, CrowdGoalMs);
    }

    static DressedPose[] CopyPoses(int figures)
    {
        BenchScenes.ChairsAndFigures(chairs: 0, figures);
        return [.. SceneObject.All<FoldingClothes>()
            .Select(static figure => new DressedPose(figure.Clothes, figure.Skin!, figure.Transform))];
    }

    static double MillisecondsOf(Action action)
    {
        var start = Stopwatch.GetTimestamp();
        action();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }
}
