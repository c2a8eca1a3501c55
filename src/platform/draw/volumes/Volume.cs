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
    [Template] public VolumeProfile? OwnProfile { get; set => Changes.Set(ref field, value, ref ownVersion); }

    /// <summary>Lies under all that are none, however old they are. To be set before the volume is on.</summary>
    [Template] public bool IsBase { get; set; }

    public VolumeProfile? Profile => OwnProfile ?? Shared;

    /// <summary>Those switched on, the lowest first: bases, then by age.</summary>
    internal static IReadOnlyList<Volume> All => all;
    internal static long LastChange => Math.Max(listVersion, ownVersion);

    protected override void TurnedOn()
    {
        all.Add(this);
        all.Sort(static (a, b) => (b.IsBase, b.Id).CompareTo((a.IsBase, a.Id)));
        listVersion = Changes.Next();
    }

    protected override void TurnedOff()
    {
        all.Remove(this);
        listVersion = Changes.Next();
    }
}
