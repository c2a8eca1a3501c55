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

    /// <param name="interval">In ticks of 100 ns; negative for every frame.</param>
    /// <param name="maxCount">How often it calls back; -1 for no limit.</param>
    sealed class Timer(object key, long interval, int maxCount, Action<int>? onTimeFun, TimePauseType ignoreType)
    {
        int curCount;
        long totalTime;

        public object Key => key;
        public TimePauseType IgnoreType => ignoreType;

        /// <summary>Returns false when the timer has finished.</summary>
        public bool Advance(long elapsed)
        {
            if (onTimeFun == null) return false;
            totalTime += elapsed;
            if (interval > 0 && totalTime < interval * (curCount + 1)) return true;
            curCount++;
            if (maxCount != -1 && curCount > maxCount) return false;
            Guard.Run(this, (onTimeFun, curCount), static call => call.onTimeFun(call.curCount));
            return true;
        }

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
        var timer = new Timer(key, interval * TicksPerMs, maxCount, onTimeFun, ignoreType);
        var place = timers.FindIndex(earlier => earlier.Key.Equals(key));
        if (place < 0) timers.Add(timer);
        else timers[place] = timer;
        if (running is not { Ended: false }) running = Start(Run());
        return true;
    }

    public bool RemoveTimerByKey(object key) => Remove(timerList, key) || Remove(timerDeferList, key);

    static bool Remove(List<Timer> timers, object key) => timers.RemoveAll(timer => timer.Key.Equals(key)) > 0;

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
            if (!IsPaused(timer.IgnoreType) && !timer.Advance(elapsed)) timerList.Remove(timer);
        }
    }

    bool IsPaused(TimePauseType ignoreType) => ignoreType switch
    {
        TimePauseType.None => curPauseType != TimePauseType.None,
        TimePauseType.SceneExceptPlot => curPauseType == TimePauseType.All,
        _ => false,
    };
}
