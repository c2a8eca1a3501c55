using Tovix.Platform;
using VuVOD;

/// <summary>The pause state of the timers, or the pause states that one timer ignores.</summary>
public enum TimePauseType { None, All, SceneExceptPlot }

/// <summary>
/// Calls back after an interval. Adding a timer again under the same key restarts it, which debounces a burst
/// of requests into one call.
/// </summary>
public sealed class GlobalTimeCom : ComSingleton<GlobalTimeCom>
{
    const int TimerMinInterval_ms = 50;
    const int TicksPerMs = 10_000;

    sealed class Timer
    {
        public required object key;
        public long interval;   // in ticks of 100 ns; negative: every frame
        public int maxCount;    // -1: unlimited
        public Action<int>? onTimeFun;
        public TimePauseType ignoreType;
        public int curCount;
        public long totalTime;
        public bool removed;

        public override string ToString() => $"The timer {key}";
    }

    // Timers are few and short-lived, so a linear search is cheaper than a dictionary.
    readonly List<Timer> timerList = [];
    readonly List<Timer> timerDeferList = [];   // registered, but never advanced
    Routine? running;

    public TimePauseType curPauseType { get; set; }

    /// <summary>
    /// Calls back with 1, 2, 3 … at every multiple of the interval, which is at least 50 ms, or -1 for every frame.
    /// Returns false and adds nothing for any other interval.
    /// </summary>
    public bool AddTimer(object key, long interval, int maxCount, Action<int> onTimeFun, bool isDefer = false,
        TimePauseType ignoreType = TimePauseType.None)
    {
        if (interval != -1 && interval < TimerMinInterval_ms)
        {
            Log.Info("AddTimer,时间间隔必须大于50毫秒，否则等同0");
            return false;
        }
        if (key == null) return false;
        var timers = isDefer ? timerDeferList : timerList;
        var timer = Find(timers, key);
        if (timer == null) timers.Add(timer = new() { key = key });
        timer.interval = interval * TicksPerMs;
        timer.maxCount = maxCount;
        timer.onTimeFun = onTimeFun;
        timer.ignoreType = ignoreType;
        timer.curCount = 0;
        timer.totalTime = 0;
        if (running is not { Ended: false }) running = Start(Run());
        return true;
    }

    public bool RemoveTimerByKey(object key) => (Find(timerList, key) ?? Find(timerDeferList, key)) is { } timer && RemoveTimer(timer);

    static Timer? Find(List<Timer> timers, object key) => timers.Find(timer => timer.key.Equals(key));

    bool RemoveTimer(Timer timer)
    {
        timer.removed = true;
        return timerList.Remove(timer) || timerDeferList.Remove(timer);
    }

    // A routine, not an update step: a routine keeps the loop awake, whereas an idle frame of 100 ms would count as 49.
    IEnumerator<Wait> Run()
    {
        for (var before = Clock.Ticks; timerList.Count > 0;)
        {
            yield return Wait.Frame;
            var now = Clock.Ticks;
            // A long frame counts as 49 ms, so that no timer is ever due twice in one frame.
            AdvanceAll(Math.Min(now - before, 49 * TicksPerMs));
            before = now;
        }
    }

    void AdvanceAll(long elapsed)
    {
        for (var i = timerList.Count - 1; i >= 0; i--)
        {
            if (i >= timerList.Count) continue;   // callbacks remove timers
            var timer = timerList[i];
            if (!Advance(timer, elapsed) && !timer.removed) RemoveTimer(timer);
        }
    }

    /// <summary>Returns false when the timer has finished.</summary>
    bool Advance(Timer timer, long elapsed)
    {
        if (IsPaused(timer.ignoreType)) return true;
        if (timer.onTimeFun == null) return false;
        timer.totalTime += elapsed;
        var count = timer.curCount + 1;
        if (timer.interval > 0 && timer.totalTime < timer.interval * count) return true;
        timer.curCount = count;
        if (timer.maxCount != -1 && count > timer.maxCount) return false;
        Guard.Run(timer, timer, static t => t.onTimeFun!(t.curCount));
        return true;
    }

    bool IsPaused(TimePauseType ignoreType) => ignoreType switch
    {
        TimePauseType.None => curPauseType != TimePauseType.None,
        TimePauseType.SceneExceptPlot => curPauseType == TimePauseType.All,
        _ => false,
    };
}
