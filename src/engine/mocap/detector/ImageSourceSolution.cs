using Tovix.Platform;

namespace RuruzAdi;

/// <summary>How a run waits for the detector. Only an asynchronous run poses the figure; the others just look at every picture.</summary>
public enum RunningMode
{
    /// <summary>Never waits. The detector skips the pictures that it has no time for.</summary>
    Async,
    /// <summary>Frames go on, but the next picture waits until the last one is done.</summary>
    NonBlockingSync,
    /// <summary>The frame loop stands still until the picture is done.</summary>
    Sync,
}

/// <summary>The base of a capture run: it owns the run loop and the detector, and stops both together with the image source.</summary>
public abstract class ImageSourceSolution : Component
{
    public RunningMode runningMode;
    public DetectorOptions options = new();

    /// <summary>Chosen by <see cref="TovixBootStrap"/> before it calls <see cref="Play"/>.</summary>
    public ImageSource? imageSource;

    Routine? runLoop;
    ImageSource? sourceInUse;

    /// <summary>The detector of the current run, already loading when <see cref="Run"/> begins. Null while stopped.</summary>
    public LandmarkDetector? graphRunner { get; private set; }

    /// <summary>Starts a run, ending the previous one first.</summary>
    public void Play()
    {
        if (graphRunner != null) Stop();
        var detector = graphRunner = new(options with { isPhotograph = imageSource is StaticImageSource });
        sourceInUse = imageSource;
        var loop = Start(Run());
        // The first step of the loop has already run, and may have stopped this run.
        if (graphRunner == detector) runLoop = loop;
        else loop.Stop();
    }

    public virtual void Stop()
    {
        runLoop?.Stop();
        runLoop = null;
        graphRunner?.Stop();
        graphRunner = null;
        sourceInUse?.Stop();
        sourceInUse = null;
    }

    /// <summary>The run loop. It starts <see cref="imageSource"/> and feeds its pictures to <see cref="graphRunner"/>.</summary>
    protected abstract IEnumerator<Wait> Run();

    protected override void Destroyed() => Stop();
}
