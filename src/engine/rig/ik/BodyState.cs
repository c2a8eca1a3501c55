using Tovix.Platform;

namespace Tovix3;

/// <summary>A figure's pose: the placement of each joint, the positions of the sliders that led to it, and its part of the face.</summary>
readonly record struct BodyState(
    Dictionary<Transform, Placement> Joints, Dictionary<string, float> Sliders, IDictionary<string, float> Face);
