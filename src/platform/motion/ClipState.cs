namespace Tovix.Platform;

/// <summary>The playback state of one clip in a <see cref="ClipPlayer"/>.</summary>
public sealed class ClipState
{
    readonly BoundClip bound;
    double seconds;

    internal ClipState(string name, Clip clip, Transform root)
    {
        Name = name;
        bound = new(clip, root);
    }

    public string Name { get; }
    public Clip Clip => bound.Clip;

    /// <summary>The playback rate: 1 is normal, 0 is paused and negative values play backward.</summary>
    public float Speed { get; set; } = 1;

    /// <summary>The clip's length in seconds.</summary>
    public float Length => Clip.Length;

    /// <summary>Normalized time from 0 to 1. Setting it applies the pose at once, even while paused.</summary>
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
        // The exact end does not wrap, so that a slider at 1 shows the last frame and not the first.
        return Clip.Wrap == ClipWrap.Loop && (time < 0 || time > length)
            ? time - Math.Floor(time / length) * length
            : Math.Clamp(time, 0, length);
    }
}
