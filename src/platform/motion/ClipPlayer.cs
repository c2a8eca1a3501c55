namespace Tovix.Platform;

/// <summary>Plays clips on the objects below its own: moving props, and keyframes made by hand.</summary>
public sealed class ClipPlayer : Component, IAnimate
{
    readonly List<ClipState> states = [];
    Clip? defaultClip;

    /// <summary>Played from the start on, unless <see cref="Automatic"/> is off. It is one of the states, under its own name.</summary>
    [Template]
    public Clip? Default
    {
        get => defaultClip;
        set
        {
            defaultClip = value;
            if (value != null && this[value.Name]?.Clip != value) Add(value);
        }
    }

    [Template] public bool Automatic { get; set; } = true;

    [Template]
    Clip[] Clips
    {
        get => [.. states.Select(static s => s.Clip)];
        set { foreach (var clip in value) if (this[clip.Name] == null) Add(clip); }
    }

    public IReadOnlyList<ClipState> States => states;

    /// <summary>What plays now.</summary>
    public ClipState? Current { get; private set; }

    public ClipState? this[string name] => states.Find(s => s.Name == name);

    /// <summary>Under the clip's name or another; takes the place of a state of that name.</summary>
    public ClipState Add(Clip clip, string? name = null)
    {
        name ??= clip.Name;
        Remove(name);
        var state = new ClipState(name, clip, Transform);
        states.Add(state);
        return state;
    }

    public void Remove(string name)
    {
        if (this[name] is not { } state) return;
        states.Remove(state);
        if (Current == state) Current = null;
        if (defaultClip == state.Clip) defaultClip = null;
    }

    /// <summary>From its present progress on; the default clip without a name. False when there is none.</summary>
    public bool Play(string? name = null)
    {
        var state = name != null ? this[name] : defaultClip != null ? states.Find(s => s.Clip == defaultClip) : null;
        if (state == null) return false;
        Current = state;
        state.Apply();
        return true;
    }

    public void Stop() => Current = null;

    protected override void Started()
    {
        if (Automatic && Current == null) Play();
    }

    void IAnimate.Animate(in Frame frame) => Current?.Advance(frame.Seconds);
}
