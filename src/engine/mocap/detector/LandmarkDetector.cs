using Tovix.Platform;

namespace RuruzAdi;

/// <summary>
/// One run of landmark detection on a worker thread. The frame loop pushes pictures without waiting; the worker takes the newest and
/// raises the output events. A stopped detector cannot be restarted.
/// </summary>
public sealed class LandmarkDetector
{
    public const string NobodyFound = "画面中没有找到人物";
    public const string OnlyFaceFound = "只找到脸部，身体保持不动";

    // Someone who is lost for a moment is not worth a message.
    const int PicturesBeforeNotice = 3;

    readonly Thread worker;
    readonly object pictureGate = new();
    // Held while handlers run, so that none starts or still runs once Stop has returned.
    readonly Lock outputGate = new();
    Pixels? waiting;
    bool hasPicture;
    bool restarts;   // with the picture that is waiting
    double pictureTime;
    volatile bool isStopped;
    volatile bool isReady;
    volatile string? error;
    volatile string? notice;
    volatile int picturesDone;

    /// <summary>Starts the worker, which first loads the networks. Wait for <see cref="IsReady"/> or <see cref="Error"/>.</summary>
    public LandmarkDetector(DetectorOptions options)
    {
        var createFinder = FinderFactory;
        worker = new(() => Work(createFinder, options)) { Name = "Landmark detector", IsBackground = true };
        AppDomain.CurrentDomain.ProcessExit += FinishBeforeExit;
        worker.Start();
    }

    /// <summary>Creates each detector's finder, on its worker. Tests replace it to supply landmarks of their own.</summary>
    public static Func<DetectorOptions, ILandmarkFinder> FinderFactory { get; set; } =
        static options => new NetworkFinder(options, NetworkFinder.ShippedWeights);

    // Raised on the worker for each part that a picture shows. The handler may keep the array.
    public event Action<Landmark[]>? PoseWorldLandmarksOutput;
    public event Action<Landmark[]>? FaceLandmarksOutput;
    public event Action<FaceExpression>? FaceExpressionOutput;
    public event Action<Landmark[]>? LeftHandLandmarksOutput;
    public event Action<Landmark[]>? RightHandLandmarksOutput;

    public bool IsReady => isReady;

    /// <summary>False once the detector has been stopped or has given up.</summary>
    public bool IsRunning => !isStopped && error == null;

    /// <summary>One line for the user on why the detector could not start or has given up, or null.</summary>
    public string? Error => error;

    /// <summary>One line for the user while the detector runs: who or what cannot be found in the picture. Or null.</summary>
    public string? Notice => notice;

    /// <summary>The number of pictures whose outputs have been raised.</summary>
    public int PicturesDone => picturesDone;

    /// <summary>Copies the picture for the worker, replacing one that is still waiting.</summary>
    /// <param name="beginsFilm">Whether nobody in it need be where they were before.</param>
    public void Push(Pixels picture, bool beginsFilm = false)
    {
        lock (pictureGate)
        {
            if (waiting?.Width != picture.Width || waiting.Height != picture.Height) waiting = new(picture.Width, picture.Height);
            picture.Bytes.CopyTo(waiting.Bytes, 0);
            pictureTime = Clock.Now;
            hasPicture = true;
            restarts |= beginsFilm;
            Monitor.Pulse(pictureGate);
        }
    }

    /// <summary>No handler is called after this. It does not wait for the networks: the worker frees them itself.</summary>
    public void Stop()
    {
        lock (outputGate) isStopped = true;
        lock (pictureGate) Monitor.Pulse(pictureGate);
    }

    void Work(Func<DetectorOptions, ILandmarkFinder> createFinder, DetectorOptions options)
    {
        try
        {
            using var finder = createFinder(options);
            notice = finder.Notice;
            isReady = true;
            Detect(finder);
        }
        catch (Exception e)
        {
            // An exception that escaped this thread would end the process.
            Log.Warn($"The landmark detector stopped: {(e is InvalidDataException ? e.Message : e)}");
            error = e is InvalidDataException ? e.Message : $"动作捕捉无法运行：{e.GetBaseException().Message.Split('\n')[0]}";
        }
        AppDomain.CurrentDomain.ProcessExit -= FinishBeforeExit;
    }

    // The native runtime destroys its globals when the process exits, which must not happen under a running network.
    void FinishBeforeExit(object? sender, EventArgs e)
    {
        Stop();
        worker.Join(TimeSpan.FromSeconds(3));
    }

    void Detect(ILandmarkFinder finder)
    {
        Pixels? picture = null;
        double previousTime = 0;
        var picturesWithoutBody = 0;
        while (TakePicture(ref picture, out var time, out var beginsFilm))
        {
            if (beginsFilm) finder.Restart();
            var detection = finder.Find(picture!, (float)Math.Clamp(time - previousTime, 0.001, 1));
            previousTime = time;
            picturesWithoutBody = detection.Body == null ? picturesWithoutBody + 1 : 0;
            notice = picturesWithoutBody < PicturesBeforeNotice ? finder.Notice
                : detection.IsEmpty ? NobodyFound
                : finder.Notice ?? OnlyFaceFound;
            Raise(PoseWorldLandmarksOutput, detection.Body);
            Raise(FaceLandmarksOutput, detection.Face);
            Raise(FaceExpressionOutput, detection.Expression);
            Raise(LeftHandLandmarksOutput, detection.LeftHand);
            Raise(RightHandLandmarksOutput, detection.RightHand);
            picturesDone++;
        }
    }

    /// <summary>Waits for a picture and swaps it for the worker's used buffer. Returns false once stopped.</summary>
    bool TakePicture(ref Pixels? buffer, out double time, out bool beginsFilm)
    {
        lock (pictureGate)
        {
            while (!hasPicture && !isStopped) Monitor.Wait(pictureGate);
            (buffer, waiting) = (waiting, buffer);
            hasPicture = false;
            time = pictureTime;
            beginsFilm = restarts;
            restarts = false;
            return !isStopped;
        }
    }

    void Raise<T>(Action<T>? handlers, T? seen) where T : class
    {
        if (seen == null) return;
        foreach (var handler in Delegate.EnumerateInvocationList(handlers))
            lock (outputGate)
                if (!isStopped) Guard.Run("A landmark handler", seen, handler);
    }
}
