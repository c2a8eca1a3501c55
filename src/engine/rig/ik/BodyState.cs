using Tovix.Platform;

namespace Tovix3;

/// <summary>A figure's pose: the placement of each joint, and the positions of the sliders that led to it.</summary>
readonly record struct BodyState(Dictionary<Transform, Placement> Joints, Dictionary<string, float> Sliders);
