namespace Tovix.Platform;

/// <summary>A clip in a player, with its own time.</summary>
public sealed class ClipState
{
    readonly BoundClip bound;
    double seconds;

    internal ClipState(string name, Clip clip, Transform root) => (Name, bound) = (name, new(clip, root));

    public string Name { get; }
    public Clip Clip => bound.Clip;

    /// <summary>1 as made, 0 stands still, negative runs back.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>Seconds.</summary>
    public float Length => Clip.Length;

    /// <summary>0 at the start, 1 at the end. A written value shows at once, whatever the speed.</summary>
    public float Progress
    {
        get => Length > 0 ? (float)(seconds / Length) : 0;
        set
        {
            if (!float.IsFinite(value)) return;
            seconds = Wrap(value * (double)Length);
            Apply();
        }
    }

    internal void Advance(float deltaSeconds)
    {
        if (Speed == 0) return;
        seconds = Wrap(seconds + deltaSeconds * (double)Speed);
        Apply();
    }

    internal void Apply() => bound.Write((float)seconds);

    double Wrap(double time)
    {
        var length = Length;
        if (length <= 0) return 0;
        // The end itself stays the end: a slider at 1 must not show the start.
        return Clip.Wrap == ClipWrap.Loop && (time < 0 || time > length) ? time - Math.Floor(time / length) * length : Math.Clamp(time, 0, length);
    }
}
