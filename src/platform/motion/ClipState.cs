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

    /// <summary>
    /// Normalized time: 0 at the start and 1 at the end. It keeps growing while the clip loops. Setting it applies the pose at once, even
    /// while paused.
    /// </summary>
    public float Progress
    {
        get => Length > 0 ? (float)(seconds / Length) : 0;
        set
        {
            if (float.IsFinite(value)) MoveTo(value * (double)Length);
        }
    }

    internal void Advance(float deltaSeconds)
    {
        if (Speed != 0) MoveTo(seconds + deltaSeconds * (double)Speed);
    }

    internal void Apply() => bound.Write((float)Clip.TimeAfter(seconds));

    void MoveTo(double time)
    {
        seconds = Clip.Wrap == ClipWrap.Loop ? time : Clip.TimeAfter(time);
        Apply();
    }
}
