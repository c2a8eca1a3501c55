namespace Tovix.Platform;

/// <summary>What an <see cref="Animator"/> can play. Shared by all figures that use it.</summary>
public sealed class AnimatorController
{
    public string Name { get; set; } = "";
    public List<AnimatorLayer> Layers { get; set; } = [];
}

/// <summary>Later layers lie over earlier ones. The first state is the one that plays at the start.</summary>
public sealed class AnimatorLayer
{
    public string Name { get; set; } = "";
    public float Weight { get; set; } = 1;

    /// <summary>Names of the objects that it moves; all when null.</summary>
    public HashSet<string>? Mask { get; set; }
    public List<AnimatorState> States { get; set; } = [];
}

public sealed record AnimatorState(string Name, Clip Clip, float Speed = 1);
