namespace Tovix.Platform;

/// <summary>
/// A texture whose picture is costly and not urgent. It is made on another thread once a still picture samples the texture, which
/// stays transparent meanwhile. Captures wait for it.
/// </summary>
public sealed class DeferredTexture(Func<Pixels> make, string name) : Texture(new Pixels(1, 1, [0, 0, 0, 0]), name: name)
{
    const int PatienceMs = 40;   // less than drawing the scene a second time would take

    static readonly List<DeferredTexture> unfinished = [];
    static bool isWaiting;

    Task<Pixels>? task;
    bool isStarted;

    internal override uint Handle
    {
        get
        {
            if (!isStarted && Painter.Output is not (Output.Draft or Output.Direct)) Start();
            return base.Handle;
        }
    }

    /// <summary>Sets whether the following draws need the finished pictures, and if so waits for those that are being made.</summary>
    internal static void WaitForAll(bool wait)
    {
        isWaiting = wait;
        while (wait && unfinished.Count > 0) unfinished[0].Finish();
    }

    void Start()
    {
        isStarted = true;
        task = Task.Run(make);
        unfinished.Add(this);
        if (isWaiting || task.Wait(PatienceMs)) Finish();
        else task.ContinueWith(_ => Loop.Post(Finish));
    }

    void Finish()
    {
        if (!unfinished.Remove(this)) return;
        Upload(task!.Result);
        task = null;
    }
}
