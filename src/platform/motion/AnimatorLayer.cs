namespace Tovix.Platform;

/// <summary>A set of states, of which the first plays initially. Later layers override earlier ones.</summary>
public sealed class AnimatorLayer
{
    public string Name { get; set; } = "";
    public float Weight { get; set; } = 1;

    /// <summary>The names of the objects that the layer animates, or null for all.</summary>
    public HashSet<string>? Mask { get; set; }
    public List<AnimatorState> States { get; set; } = [];
}
