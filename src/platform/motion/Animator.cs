namespace Tovix.Platform;

/// <summary>
/// Moves a figure by the states of its controller. At speed 0, switched off or without a controller it writes no bone,
/// or poses made by hand would be undone; <see cref="Play"/> writes once.
/// </summary>
public sealed class Animator : Component, IAnimate
{
    AnimatorController? controller;
    Playing[] layers = [];

    struct Playing
    {
        public AnimatorLayer Layer;
        public Func<Transform, bool>? Mask;
        public Track? Now, Before;
        public double FadeLeft, FadeLength;
    }

    sealed class Track(AnimatorState state, Transform root)
    {
        public readonly AnimatorState State = state;
        public readonly BoundClip Bound = new(state.Clip, root);
        public double Seconds;

        public float Length => State.Clip.Length;

        public void Write(float weight, Func<Transform, bool>? mask)
        {
            var length = Length;
            var time = State.Clip.Wrap == ClipWrap.Loop && length > 0 && (Seconds < 0 || Seconds > length)
                ? Seconds - Math.Floor(Seconds / length) * length : Math.Clamp(Seconds, 0, length);
            Bound.Write((float)time, weight, mask);
        }
    }

    [Template]
    public AnimatorController? Controller
    {
        get => controller;
        set
        {
            if (controller == value) return;
            controller = value;
            layers = value == null ? [] : [.. value.Layers.Select(Begin)];
        }
    }

    [Template] public float Speed { get; set; } = 1;

    /// <summary>The state that a layer plays, null without one.</summary>
    public AnimatorState? State(int layer = 0) => Has(layer) ? layers[layer].Now?.State : null;

    /// <summary>0 at the start of the state, 1 at its end; it counts on when the state loops.</summary>
    public float Progress(int layer = 0) =>
        Has(layer) && layers[layer].Now is { Length: > 0 } now ? (float)(now.Seconds / now.Length) : 0;

    /// <summary>Shows the state at once from that progress on, at speed 0 too. False when there is no such state.</summary>
    public bool Play(string state, int layer = 0, float progress = 0) => Fade(state, 0, layer, progress);

    /// <summary>Goes over to the state within some seconds.</summary>
    public bool Fade(string state, double seconds, int layer = 0, float progress = 0)
    {
        if (!Has(layer) || !float.IsFinite(progress)) return false;
        ref var playing = ref layers[layer];
        if (playing.Layer.States.Find(s => s.Name == state) is not { } next) return false;
        playing.Before = seconds > 0 ? playing.Now : null;
        playing.Now = new(next, Transform) { Seconds = progress * (double)next.Clip.Length };
        playing.FadeLeft = playing.FadeLength = Math.Max(0, seconds);
        if (seconds <= 0) Write();
        return true;
    }

    void IAnimate.Animate(in Frame frame)
    {
        if (Speed == 0 || layers.Length == 0) return;
        var step = frame.Seconds * (double)Speed;
        for (var i = 0; i < layers.Length; i++)
        {
            ref var playing = ref layers[i];
            if (playing.Now != null) playing.Now.Seconds += step * playing.Now.State.Speed;
            if (playing.Before == null) continue;
            playing.Before.Seconds += step * playing.Before.State.Speed;
            playing.FadeLeft -= Math.Abs(step);
            if (playing.FadeLeft <= 0) playing.Before = null;
        }
        Write();
    }

    void Write()
    {
        for (var i = 0; i < layers.Length; i++)
        {
            ref var playing = ref layers[i];
            var weight = i == 0 ? 1 : playing.Layer.Weight;   // nothing lies below the first that could show through
            if (weight <= 0) continue;
            playing.Before?.Write(weight, playing.Mask);
            var share = playing.Before == null ? 1 : (float)(1 - playing.FadeLeft / playing.FadeLength);
            playing.Now?.Write(weight * share, playing.Mask);
        }
    }

    Playing Begin(AnimatorLayer layer) => new()
    {
        Layer = layer,
        Mask = layer.Mask is { } names ? t => names.Contains(t.Object.Name) : null,
        Now = layer.States.Count > 0 ? new(layer.States[0], Transform) : null,
    };

    bool Has(int layer) => layer >= 0 && layer < layers.Length;
}
