namespace Tovix.Platform;

/// <summary>While enabled, applies a profile to all cameras that have post-processing.</summary>
public sealed class Volume : Component
{
    static readonly List<Volume> all = [];
    static long listVersion;
    static long ownVersion;

    /// <summary>A profile that other volumes may use too.</summary>
    [Template] public VolumeProfile? Shared { get; set => Changes.Set(ref field, value, ref ownVersion); }
    /// <summary>A private profile, which takes precedence over <see cref="Shared"/>.</summary>
    [Template] public VolumeProfile? OwnProfile { get; set => Changes.Set(ref field, value, ref ownVersion); }

    /// <summary>Volumes override those with a lower priority, and older ones with the same. Set it before the volume is enabled.</summary>
    [Template] public int Priority { get; set; }

    public VolumeProfile? Profile => OwnProfile ?? Shared;

    /// <summary>The enabled volumes by ascending priority, and the oldest first among equals.</summary>
    internal static List<Volume> All => all;
    internal static long LastChange => Math.Max(listVersion, ownVersion);

    protected override void TurnedOn()
    {
        all.Add(this);
        all.Sort(static (a, b) => (a.Priority, b.Id).CompareTo((b.Priority, a.Id)));   // newer components have lower ids
        listVersion = Changes.Next();
    }

    protected override void TurnedOff()
    {
        all.Remove(this);
        listVersion = Changes.Next();
    }
}
