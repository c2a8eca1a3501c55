using Tovix.Platform;

namespace Tovix.Benchmarks;

/// <param name="IsKeptOut">Has no part in the training of the lifter.</param>
/// <param name="ByFigure">The pose of each figure, as they differ in their proportions.</param>
sealed record StagePose(string Name, bool IsKeptOut, bool IsUpright, Dictionary<string, HumanPose> ByFigure);
