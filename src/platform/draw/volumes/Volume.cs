namespace Tovix.Platform;

/// <summary>Lays a profile over the pictures of all cameras with effects, while it is on.</summary>
public sealed class Volume : Component
{
    static readonly List<Volume> all = [];
    static long listVersion;
    static long ownVersion;

    /// <summary>A reference, not a copy: others may use the same one.</summary>
    [Template] public VolumeProfile? Shared { get; set => Changes.Set(ref field, value, ref ownVersion); }
    /// <summary>Wins while it is set.</summary>
    [Template] public VolumeProfile? Own { get; set => Changes.Set(ref field, value, ref ownVersion); }

    public VolumeProfile? Profile => Own ?? Shared;

    /// <summary>Those switched on, oldest first.</summary>
    internal static IReadOnlyList<Volume> All => all;
    internal static long LastChange => Math.Max(listVersion, ownVersion);

    protected override void TurnedOn()
    {
        all.Add(this);
        all.Sort(static (a, b) => b.Id.CompareTo(a.Id));
        listVersion = Changes.Next();
    }

    protected override void TurnedOff()
    {
        all.Remove(this);
        listVersion = Changes.Next();
    }
}
