namespace Tovix.Platform;

/// <summary>A helper bone that follows another bone but takes only a fraction of its twist or swing.</summary>
public sealed class TwistBone
{
    [Template] public Transform? Helper { get; set; }
    [Template] public Transform? Bone { get; set; }
    /// <summary>The child joint. The bone's twist axis is the local axis that points toward it.</summary>
    [Template] public Transform? Next { get; set; }
    /// <summary>The fraction of the twist to take: 0 at the bone's start, 1 at its end.</summary>
    [Template] public float Share { get; set; } = 1;
    /// <summary>The fraction of the swing to take. Skin on a helper that bends half as far as its joint keeps its volume.</summary>
    [Template] public float SwingShare { get; set; } = 1;
    /// <summary>Whether the child joint's twist is distributed too, as a hand's twist is along the forearm.</summary>
    [Template] public bool TakesNext { get; set; }
}
