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

    /// <summary>Gives the volume a lower priority than all other volumes. Set it before the volume is enabled.</summary>
    [Template] public bool IsBase { get; set; }

    public VolumeProfile? Profile => OwnProfile ?? Shared;

    /// <summary>The enabled volumes by ascending priority: base volumes first, then oldest first.</summary>
    internal static List<Volume> All => all;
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
