namespace Tovix.Platform;

/// <summary>Plays clips on its object's hierarchy. It is used for animated props and for user-made keyframes.</summary>
public sealed class ClipPlayer : Component, IAnimate
{
    readonly List<ClipState> states = [];
    Clip? defaultClip;

    /// <summary>The clip that starts playing if <see cref="Automatic"/> is on. Setting it also adds it as a state.</summary>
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

    /// <summary>The state that is playing, or null.</summary>
    public ClipState? Current { get; private set; }

    public ClipState? this[string name] => states.Find(s => s.Name == name);

    /// <summary>Adds a state, named after the clip by default. It replaces any state with the same name.</summary>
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

    /// <summary>Resumes the named state, or the default clip if no name is given. Returns false if there is no such state.</summary>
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
