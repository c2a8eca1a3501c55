using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>A capture run: it feeds the source's pictures to the detector and the preview, and the landmarks to the figure.</summary>
public sealed class TovixSolution : ImageSourceSolution, IUpdate
{
    const string Loading = "正在加载…";
    const string Paused = "已暂停";
    const string PhotographWaits = "已暂停，播放后角色会摆出照片中的姿势";

    /// <summary>Indexed by <see cref="MoCapType"/>. The detector's thread reads it; a stale value admits or drops one output.</summary>
    readonly bool[] capType = [true, true, true];
    readonly double startSeconds = Clock.Now;

    volatile bool isPlay = true;
    bool isFlipped;
    GraphDataHolder? graphDataHolder;
    PoseView? poseView;
    PoseView? previousPoseView;
    bool posesPhotograph;
    int picturesBeforePlay;
    PendingEdit? arrival;
    RenderTexture? preview;
    string? status;

    /// <summary>The figure to pose. Without one, only the preview runs.</summary>
    public ArchiveActor? targetActor { get; set; }

    /// <summary>The target figure's skeleton.</summary>
    public Humanoid? targetAnim => targetActor.Alive() ? targetActor.rig.Figure : null;

    /// <summary>The target figure's mesh that has the face shapes.</summary>
    public SkinnedRenderer? headSkin => targetAnim?.Object.AllBelow<SkinnedRenderer>().Find(static skin => skin.Mesh?.Shapes.Count > 0);

    public Image? cameraScreen { get; set; }

    /// <summary>Seconds since the capture was created: a time base for <see cref="HandValues"/> and <see cref="PoseValues"/>.</summary>
    public float TimeNow => (float)(Clock.Now - startSeconds);

    bool isVideo => imageSource is VideoSource;
    public bool IsPhotograph => imageSource is StaticImageSource;

    /// <summary>Whether a photograph that was chosen for the figure is still being evaluated. <see cref="Stop"/> would lose it.</summary>
    public bool AwaitsPhotograph => IsPhotograph && poseView == null && IsArriving;

    /// <summary>Runs as soon as <see cref="AwaitsPhotograph"/> is false: all that the user has asked for since, in this order.</summary>
    public Action? AfterPhotograph { get; set; }

    /// <summary>
    /// Whether what the user has started has not reached the figure yet. It has to catch up with a photograph, but only to begin with a
    /// video or the camera.
    /// </summary>
    bool IsArriving => isPlay && targetActor.Alive() && (poseView == null
        ? graphRunner is { IsRunning: true } && graphRunner.PicturesDone == picturesBeforePlay || graphDataHolder is { HasPacket: true }
        : posesPhotograph && poseView.IsMoving);

    /// <summary>False holds a video and discards all landmarks.</summary>
    public void SetPlay(bool isP)
    {
        isPlay = isP;
        picturesBeforePlay = graphRunner?.PicturesDone ?? 0;
        UpdateArrival();
    }

    void UpdateArrival()
    {
        if (IsArriving == (arrival != null)) return;
        arrival?.Drop();
        arrival = !IsArriving ? null
            : poseView == null ? PendingEdit.Begin(cancel: () => Release(), isAwaited: IsPhotograph)
            : PendingEdit.BeginRest();   // The next look at a photograph moves a hand whose arm has arrived since.
    }

    /// <summary>Leaves the figure alone until the user plays the source again. What has been captured is an undo step.</summary>
    bool Release()
    {
        EndPosing();
        EventManager.Post(MoCapManager.PLAY_PAUSE, false);
        return false;
    }

    void EndPosing()
    {
        if (poseView == null) return;
        TemporaryMode.Ending -= Release;
        // A film is left where it was. Of a photograph, nobody wants half a pose.
        if (posesPhotograph && targetActor is { isPlaying: false } && targetActor.Alive() && !poseView.IsEdited) poseView.Finish();
        poseView.OnStop();
        previousPoseView = poseView;
        poseView = null;
    }

    /// <summary>The parts of a channel that is off stay as they are.</summary>
    public void SetChannel(MoCapType channel, bool isOn) => capType[(int)channel] = isOn;

    /// <summary>
    /// Changes between a figure that moves like the performer's reflection, which is usual, and one that moves the same arm as the
    /// performer. The preview changes with it.
    /// </summary>
    public void Flip()
    {
        isFlipped = !isFlipped;
        graphDataHolder?.Flip();
        if (preview != null) MirrorPreview();
    }

    public override void Stop()
    {
        base.Stop();
        EndPosing();
        graphDataHolder = null;
        UpdateArrival();
        if (cameraScreen.Alive()) cameraScreen.Texture = null;
        preview?.Release();
        preview = null;
        status = null;
    }

    protected override IEnumerator<Wait> Run()
    {
        var source = imageSource!;
        var detector = graphRunner!;
        source.Play();
        picturesBeforePlay = 0;
        OnStartRun(detector);
        UpdateArrival();
        while (source.Error == null)
        {
            source.IsPaused = !isPlay;
            if (source.NextPicture() is { } picture)
            {
                ShowPreview(picture);
                if (source.StartsAgain) StartFilmAgain();
                graphDataHolder?.HeightOverWidth = (float)picture.Height / picture.Width;
                if (detector.IsReady && isPlay)
                {
                    var doneBefore = detector.PicturesDone;
                    detector.Push(picture, source.StartsAgain);
                    while (!WaitForNextValue(detector, doneBefore)) yield return Wait.Frame;
                }
            }
            if (detector.Error is { } error)
            {
                Log.Warn("Graph初始化失败拉");
                Fail(error);
                yield break;
            }
            if (!isPlay) Report(IsPhotograph && poseView == null ? PhotographWaits : Paused);
            else Report(source.IsPrepared && detector.PicturesDone > 0 ? source.Notice ?? detector.Notice ?? "" : Loading);
            yield return Wait.Frame;
        }
        Fail(source.Error);
    }

    void StartFilmAgain()
    {
        graphDataHolder?.worldPosePacket = null;
        poseView?.Restart();
    }

    /// <summary>Returns whether the run may go on to the next picture. In the mode <see cref="RunningMode.Sync"/> it blocks.</summary>
    bool WaitForNextValue(LandmarkDetector detector, int doneBefore)
    {
        var spinner = new SpinWait();
        while (runningMode != RunningMode.Async && detector.PicturesDone == doneBefore && detector.IsRunning)
        {
            if (runningMode == RunningMode.NonBlockingSync) return false;
            spinner.SpinOnce();
        }
        return true;
    }

    void OnStartRun(LandmarkDetector detector)
    {
        LogTools.Log("Stage装载开始");
        if (runningMode != RunningMode.Async) return;
        var holder = graphDataHolder = new();
        if (isFlipped) holder.Flip();
        detector.PoseWorldLandmarksOutput += Gated(MoCapType.Body, holder.AcceptWorldPose);
        detector.FaceLandmarksOutput += Gated(MoCapType.Face, holder.AcceptFace);
        detector.FaceExpressionOutput += expression =>
        {
            if (Admits(MoCapType.Face)) holder.AcceptExpression(expression);
        };
        if (isVideo) return;
        detector.LeftHandLandmarksOutput += Gated(MoCapType.Hand, list => holder.AcceptHand(list, isLeft: true));
        detector.RightHandLandmarksOutput += Gated(MoCapType.Hand, list => holder.AcceptHand(list, isLeft: false));
    }

    Action<Landmark[]> Gated(MoCapType channel, Action<Landmark[]> accept) => list =>
    {
        if (list.Length > 0 && Admits(channel)) accept(list);
    };

    bool Admits(MoCapType channel) => isPlay && capType[(int)channel];

    void IUpdate.Update(in Tick frame)
    {
        if (targetActor == null) return;
        if (!targetActor.Alive())
        {
            if (AfterPhotograph == null) EventManager.Post(MoCapManager.CLOSE_MOCAP);   // Otherwise another figure follows.
        }
        // A photograph that is still being refined must not undo what the user has made of its pose.
        else if (IsPhotograph && poseView is { IsEdited: true }) Release();
        else if (poseView != null && targetActor.isPlaying) Release();   // The user has just started its animation.
        else if (graphDataHolder is { HasPacket: true } && (poseView != null || isPlay))
        {
            if (poseView == null)
            {
                poseView = new(
                    targetActor, graphDataHolder, previousPoseView, Admits(MoCapType.Body), Admits(MoCapType.Face),
                    followsHands: Admits(MoCapType.Hand) && !isVideo);
                posesPhotograph = IsPhotograph;
                TemporaryMode.Ending += Release;
            }
            poseView.Update(frame.Seconds, blinks: Admits(MoCapType.Face) && !IsPhotograph);
        }
        UpdateArrival();
        if (AfterPhotograph is not { } next || AwaitsPhotograph) return;
        AfterPhotograph = null;
        next();
    }

    // A render texture, because the interface composites those on the GPU. Any other would be read back and repainted for each picture.
    void ShowPreview(Pixels picture)
    {
        if (preview?.Width != picture.Width || preview.Height != picture.Height)
        {
            LogTools.Log($"stage装在屏幕 大小：{picture.Width}x{picture.Height}");
            preview?.Release();
            preview = RenderTexture.Take(picture.Width, picture.Height, picture.Format, "capture preview");
            cameraScreen?.Texture = preview;
            MirrorPreview();
        }
        else if (IsPhotograph) return;
        preview.Upload(picture);
    }

    /// <summary>The preview shows the performer from the same side as the figure.</summary>
    void MirrorPreview() => cameraScreen?.Region = isFlipped ? null : new(1, 0, -1, 1);

    /// <summary>Ends this run. The capture stays open, so that the user can choose another source.</summary>
    void Fail(string message)
    {
        Stop();
        Report(message);
    }

    void Report(string line)
    {
        if (line == status) return;
        status = line;
        EventManager.Post(MoCapManager.MOCAP_STATUS, line);
    }
}
