namespace Tovix.Platform;

/// <summary>A value that runs from 0 to 1, slowing down, and is handed to its step in every frame.</summary>
public sealed class Tween
{
    static readonly List<Tween> running = [];

    readonly object target;
    readonly Action<float> step;
    readonly Action? done;
    readonly double from, seconds;
    bool ended;

    Tween(object target, double seconds, Action<float> step, double delay, Action? done)
    {
        (this.target, this.seconds, this.step, this.done) = (target, seconds, step, done);
        from = Clock.Now + delay;
    }

    internal static bool Any => running.Count > 0;

    /// <summary>Duration 0 without a delay finishes inside this call.</summary>
    public static Tween Run(object target, double seconds, Action<float> step, double delay = 0, Action? done = null)
    {
        var tween = new Tween(target, seconds, step, delay, done);
        if (seconds <= 0 && delay <= 0) tween.Advance();
        else running.Add(tween);
        return tween;
    }

    /// <summary>All tweens of the target stay where they are, without their <c>done</c>.</summary>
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
        if (ended || Clock.Now < from) return;
        if (target is Component component && !component.Alive() || target is SceneObject item && !item.Alive())
        {
            ended = true;
            return;
        }
        var t = seconds <= 0 ? 1 : Math.Min(1, (Clock.Now - from) / seconds);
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
