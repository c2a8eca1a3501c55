namespace Tovix.Platform;

/// <summary>
/// Animates a figure from the states of its controller. While it is disabled, paused or without a controller it writes no bones, so
/// that manual poses survive. <see cref="Play"/> writes once even then.
/// </summary>
public sealed class Animator : Component, IAnimate
{
    AnimatorController? controller;
    LayerPlayback[] layers = [];

    struct LayerPlayback
    {
        public AnimatorLayer Layer;
        public Func<Transform, bool> Mask;
        public Track? Current;
        public Track? Previous;
        public double FadeSecondsLeft;
        public double FadeSeconds;
    }

    sealed class Track(AnimatorState state, Transform root)
    {
        public readonly AnimatorState State = state;
        public readonly BoundClip Bound = new(state.Clip, root);
        public double Seconds;

        public float Length => State.Clip.Length;

        public void Write(float weight, Func<Transform, bool>? mask) =>
            Bound.Write((float)State.Clip.TimeAfter(Seconds), weight, mask);
    }

    [Template]
    public AnimatorController? Controller
    {
        get => controller;
        set
        {
            if (controller == value) return;
            controller = value;
            layers = value == null ? [] : [.. value.Layers.Select(StartLayer)];
        }
    }

    [Template] public float Speed { get; set; } = 1;

    /// <summary>Selects transforms that the animation leaves as they are.</summary>
    public Predicate<Transform>? Skips { get; set; }

    protected override void Destroyed() => Skips = null;   // it may keep a whole scene in memory

    /// <summary>Returns the state that a layer is playing, or null.</summary>
    public AnimatorState? State(int layer = 0) => HasLayer(layer) ? layers[layer].Current?.State : null;

    /// <summary>Returns normalized time: 0 at the start of the state and 1 at its end. It keeps growing while the state loops.</summary>
    public float Progress(int layer = 0) =>
        HasLayer(layer) && layers[layer].Current is { Length: > 0 } current ? (float)(current.Seconds / current.Length) : 0;

    /// <summary>Moves the current state to a normalized time without writing any bones.</summary>
    public void Seek(float progress, int layer = 0)
    {
        if (float.IsFinite(progress) && HasLayer(layer) && layers[layer].Current is { } current)
            current.Seconds = progress * (double)current.Length;
    }

    /// <summary>Jumps to a state and applies it at once, even at speed 0. Returns false if there is no such state.</summary>
    public bool Play(string state, int layer = 0, float progress = 0) => Fade(state, 0, layer, progress);

    /// <summary>Cross-fades to a state. Returns false if there is no such state.</summary>
    public bool Fade(string state, double seconds, int layer = 0, float progress = 0)
    {
        if (!HasLayer(layer) || !float.IsFinite(progress)) return false;
        ref var playback = ref layers[layer];
        if (playback.Layer.States.Find(s => s.Name == state) is not { } next) return false;
        playback.Previous = seconds > 0 ? playback.Current : null;
        playback.Current = new(next, Transform) { Seconds = progress * (double)next.Clip.Length };
        playback.FadeSecondsLeft = playback.FadeSeconds = Math.Max(0, seconds);
        if (seconds <= 0) Write();
        return true;
    }

    void IAnimate.Animate(in Frame frame)
    {
        if (Speed == 0 || layers.Length == 0) return;
        var step = frame.Seconds * (double)Speed;
        for (var i = 0; i < layers.Length; i++)
        {
            ref var playback = ref layers[i];
            if (playback.Current != null) playback.Current.Seconds += step * playback.Current.State.Speed;
            if (playback.Previous == null) continue;
            playback.Previous.Seconds += step * playback.Previous.State.Speed;
            playback.FadeSecondsLeft -= Math.Abs(step);
            if (playback.FadeSecondsLeft <= 0) playback.Previous = null;
        }
        Write();
    }

    void Write()
    {
        for (var i = 0; i < layers.Length; i++)
        {
            ref var playback = ref layers[i];
            var weight = i == 0 ? 1 : playback.Layer.Weight;   // the base layer has nothing to blend with
            if (weight <= 0) continue;
            playback.Previous?.Write(weight, playback.Mask);
            var fadeWeight = playback.Previous == null ? 1 : (float)(1 - playback.FadeSecondsLeft / playback.FadeSeconds);
            playback.Current?.Write(weight * fadeWeight, playback.Mask);
        }
    }

    LayerPlayback StartLayer(AnimatorLayer layer) => new()
    {
        Layer = layer,
        Mask = t => layer.Mask?.Contains(t.Object.Name) != false && Skips?.Invoke(t) != true,
        Current = layer.States.Count > 0 ? new(layer.States[0], Transform) : null,
    };

    bool HasLayer(int layer) => layer >= 0 && layer < layers.Length;
}
