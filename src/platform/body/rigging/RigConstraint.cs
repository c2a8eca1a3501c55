namespace Tovix.Platform;

/// <summary>A constraint that poses bones when its <see cref="RigBuilder"/> applies it.</summary>
public abstract class RigConstraint : Component
{
    /// <summary>From 0, which leaves the bones alone, to 1.</summary>
    public float Weight { get; set; } = 1;

    internal abstract void Apply();
}
