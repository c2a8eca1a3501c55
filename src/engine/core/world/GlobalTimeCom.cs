using Tovix.Platform;
using VuVOD;

/// <summary>Which timers rest while the program's time is paused.</summary>
public enum TimePauseType { None, All, SceneExceptPlot }

/// <summary>
/// Calls back after an interval. Asking again under the same key restarts the wait, so that a flood of requests
/// ends in one call, made when it has stopped.
/// </summary>
public sealed class GlobalTimeCom : ComSingleton<GlobalTimeCom>
{
    const int TimerMinInterval_ms = 50;
    const int TicksPerMs = 10_000;

    sealed class Timer
    {
        public required object key;
        public long interval;   // in ticks of 100 ns; negative: every frame
        public int maxCount;    // -1: no end
        public Action<int>? onTimeFun;
        public TimePauseType ignoreType;
        public int curCount;
        public long totalTime;
        public bool removed;

        public override string ToString() => $"The timer {key}";
    }

    // Few and short-lived: a search costs less than a table kept beside it.
    readonly List<Timer> timerList = [];
    Routine? running;

    public TimePauseType curPauseType { get; set; }

    /// <summary>
    /// Calls with 1, 2, 3 … at every multiple of the interval: at least 50 ms, or -1 for every frame.
    /// False, and nothing happens, for anything else.
    /// </summary>
    public bool AddTimer(object key, long interval, int maxCount, Action<int> onTimeFun, TimePauseType ignoreType = TimePauseType.None)
    {
        if (interval != -1 && interval < TimerMinInterval_ms)
        {
            Log.Info("AddTimer,时间间隔必须大于50毫秒，否则等同0");
            return false;
        }
        if (key == null) return false;
        var timer = timerList.Find(t => t.key.Equals(key));
        if (timer == null) timerList.Add(timer = new() { key = key });
        timer.interval = interval * TicksPerMs;
        (timer.maxCount, timer.onTimeFun, timer.ignoreType) = (maxCount, onTimeFun, ignoreType);
        (timer.curCount, timer.totalTime) = (0, 0);
        if (running is not { Ended: false }) running = Start(Run());
        return true;
    }

    public bool RemoveTimerByKey(object key) => timerList.Find(t => t.key.Equals(key)) is { } timer && Remove(timer);

    bool Remove(Timer timer)
    {
        timer.removed = true;
        return timerList.Remove(timer);
    }

    // Not an update step: the loop sleeps between those while nothing happens, and sleeps of 100 ms would count as 49.
    IEnumerator<Wait> Run()
    {
        for (var before = Clock.Ticks; timerList.Count > 0;)
        {
            yield return Wait.Frame;
            var now = Clock.Ticks;
            // A long frame counts as 49 ms, so that no timer owes two calls at once.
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
            if (!Advance(timer, elapsed) && !timer.removed) Remove(timer);
        }
    }

    /// <summary>False when the timer has done its work.</summary>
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
