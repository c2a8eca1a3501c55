namespace Tovix.Platform;

/// <summary>The layers and states that an <see cref="Animator"/> can play. Figures can share one controller.</summary>
public sealed class AnimatorController
{
    public string Name { get; set; } = "";
    public List<AnimatorLayer> Layers { get; set; } = [];
}

public sealed record AnimatorState(string Name, Clip Clip, float Speed = 1);
