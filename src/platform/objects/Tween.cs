namespace Tovix.Platform;

/// <summary>
/// Animates a value from 0 to 1 with a quadratic ease-out and passes it to a callback every frame. A stall does not use up its time.
/// </summary>
public sealed class Tween
{
    static readonly List<Tween> running = [];

    readonly object target;
    readonly Action<float> step;
    readonly Action? done;
    readonly double startTime;
    readonly double seconds;
    bool ended;

    Tween(object target, double seconds, Action<float> step, double delay, Action? done)
    {
        this.target = target;
        this.seconds = seconds;
        this.step = step;
        this.done = done;
        startTime = Clock.AnimationSeconds + delay;
    }

    internal static bool Any => running.Count > 0;

    /// <summary>With no duration and no delay, the tween finishes inside this call.</summary>
    public static Tween Run(object target, double seconds, Action<float> step, double delay = 0, Action? done = null)
    {
        var tween = new Tween(target, seconds, step, delay, done);
        if (seconds <= 0 && delay <= 0) tween.Advance();
        else running.Add(tween);
        return tween;
    }

    /// <summary>Stops all tweens of the target at their current value, without calling <c>done</c>.</summary>
    public static void Stop(object target)
    {
        foreach (var tween in running)
            if (ReferenceEquals(tween.target, target)) tween.Stop();
    }

    public void Stop() => ended = true;

    internal static void RunAll()
    {
        var count = running.Count;
        for (var i = 0; i < count; i++) running[i].Advance();
        running.RemoveAll(static t => t.ended);
    }

    void Advance()
    {
        ended |= target is Component component && !component.Alive() || target is SceneObject item && !item.Alive();
        if (ended || Clock.AnimationSeconds < startTime) return;
        var t = seconds <= 0 ? 1 : Math.Min(1, (Clock.AnimationSeconds - startTime) / seconds);
        try
        {
            step((float)(t * (2 - t)));
            if (t < 1 || ended) return;   // the step may have stopped it
            ended = true;
            done?.Invoke();
        }
        catch (Exception e)
        {
            ended = true;
            Log.Error($"A tween of {target} failed", e);
        }
    }
}
