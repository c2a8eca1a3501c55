using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Folds a figure's clothes whenever its pose has come to rest. That happens in the background, and those that are nearest to the camera
/// come first. While a figure moves, it keeps its folds, which fade where its bones have turned since.
/// </summary>
/// <remarks>Folds follow from the pose alone, so nothing of them is saved.</remarks>
public sealed class FoldingClothes : Component, ISettle
{
    const double RestSeconds = 0.05;
    const double BlendSeconds = 0.15;
    const double MaxHoldSeconds = 0.8;   // for which the last picture waits for folds
    // A figure is moving if its pose has changed in so many successive frames, or again and again for so long.
    const int MaxChanges = 5;
    const double RestlessSeconds = 2;
    const double LongestGap = 0.25;   // between such changes
    const float FadeFromDegrees = 15;
    const float FadeToDegrees = 60;

    // So many are copied together that no processor idles until the next frame, which may take long.
    static readonly int figuresAtOnce = 2 * Environment.ProcessorCount;
    static readonly List<FoldingClothes> all = [];
    static bool isBusy;
    static bool hasArrival;

    long poseVersion;
    long foldedVersion;
    double changeTime;
    int changedFrames;   // in succession
    double restlessSince;   // the first change since the clothes were settled
    bool isSettled;
    bool isFading;
    bool awaitsFolds = true;   // because the figure is new, or has taken another pose at once
    bool isDragged;
    int press = -1;   // the one during which the pose changed last
    bool isBlended;   // whether the folds were reached before the figure moved again
    FoldedPose? foldedPose;
    float[] turnedDegrees = [];   // by how much each bone has turned since
    float[] keptShares = [];   // of the folds where it moves the clothes
    Action? showFolds;   // once they may appear

    /// <summary>From the innermost to the outermost.</summary>
    [Template] public List<SkinnedRenderer> Clothes { get; set; } = [];
    [Template] public SkinnedRenderer? Skin { get; set; }

    /// <summary>Whether clothes will fold soon. Those of a figure that keeps moving do not count.</summary>
    public static bool IsAnySettling => all.Exists(static clothes => clothes.IsSettling);

    bool IsSettling => !isSettled && changedFrames < MaxChanges
        && (Clock.Now - restlessSince < RestlessSeconds || Clock.Now - changeTime > LongestGap);

    /// <summary>
    /// Whether the last picture should stay until the folds of a new figure or another pose are there. Clothes would look smooth for a
    /// moment without them.
    /// </summary>
    internal static bool HoldsPicture => all.Exists(static clothes =>
        clothes.awaitsFolds && clothes.IsSettling && Clock.Now - clothes.restlessSince < MaxHoldSeconds);

    /// <summary>Returns whether folds have appeared since the last call.</summary>
    internal static bool TakeArrival()
    {
        var result = hasArrival;
        hasArrival = false;
        return result;
    }

    /// <summary>Sets how far light and shadow show folds and muscles, from 0 to 1. In a drawing, lines do.</summary>
    internal static void ShadeFolds(float share)
    {
        foreach (var clothes in all)
        {
            foreach (var renderer in clothes.Clothes) renderer.FoldShading = share;
            clothes.Skin?.FoldShading = share;
        }
    }

    protected override void TurnedOn()
    {
        all.Add(this);
        restlessSince = Clock.Now;
    }

    protected override void TurnedOff() => all.Remove(this);

    void ISettle.Settle(in Frame frame)
    {
        if (Skin == null || !Clothes.TrueForAll(static renderer => renderer.CanFold))
        {
            isSettled = true;
            return;
        }
        var version = PoseVersion();
        if (version != poseVersion)
        {
            if (isSettled) restlessSince = Clock.Now;
            if (changedFrames == 0) NoticeDrag();
            poseVersion = version;
            changeTime = Clock.Now;
            changedFrames++;
            isSettled = false;
            showFolds = null;
            Fade();
            return;
        }
        changedFrames = 0;
        if (CanShowFolds)
        {
            showFolds!();
            showFolds = null;
        }
        if (!isBusy && IsDue) FoldNearest();
    }

    // Moving pictures of a software renderer lack the triangles for folds, which would look torn. So folds wait for the still picture.
    bool CanShowFolds => showFolds != null && (!Drawing.IsSoftware
        || Drawing.IsRefinementDue(since: changeTime) && !all.Exists(static clothes => clothes.IsSettling && clothes.showFolds == null));

    bool IsDue => foldedVersion != poseVersion && Clock.Now - changeTime >= RestSeconds;

    long PoseVersion()
    {
        var latest = 0L;
        foreach (var bone in Skin!.Bones) latest = Math.Max(latest, bone.Version);
        return latest;
    }

    /// <summary>Only the first change during a press can come from a click. Whoever drags has to see the figure move at once.</summary>
    void NoticeDrag()
    {
        isDragged = Input.IsPointerDown && press == Input.PressCount;
        press = Input.PressCount;
        if (isDragged) awaitsFolds = false;
    }

    void Fade()
    {
        Tween.Stop(this);
        if (foldedPose == null) return;
        Array.Resize(ref turnedDegrees, Skin!.Bones.Length);
        Array.Resize(ref keptShares, Skin.Bones.Length);
        if (!isFading)
        {
            ForEach(static renderer => renderer.BeginFolding(null));
            Array.Clear(turnedDegrees);
            Array.Fill(keptShares, 1);
        }
        isFading = true;
        var largestStep = 0f;
        foreach (var piece in Clothes)
            foreach (var bone in piece.Mesh!.Skin!.UsedBones)
            {
                var degrees = foldedPose.DegreesSince(bone);
                largestStep = Math.Max(largestStep, Math.Abs(degrees - turnedDegrees[bone]));
                turnedDegrees[bone] = degrees;
                keptShares[bone] = 1 - Maths.SmoothStep(FadeFromDegrees, FadeToDegrees, degrees);
            }
        if (changedFrames == 1 && largestStep > FadeFromDegrees)
        {
            // That is no movement but another pose, in which these folds would look torn.
            awaitsFolds = !isDragged;
            foldedPose = null;
            isBlended = false;
            ForEach(static renderer => renderer.FoldedShare = 1);
            return;
        }
        foreach (var piece in Clothes) piece.KeepFolds(keptShares);
        Skin.KeepFolds(keptShares);
    }

    void ForEach(Action<SkinnedRenderer> action)
    {
        Clothes.ForEach(action);
        action(Skin!);
    }

    /// <summary>Folds the clothes of the figures that wait and are nearest to the camera.</summary>
    static void FoldNearest()
    {
        var camera = Camera.All.Find(static camera => !camera.Interface);
        var viewer = camera?.Transform.Position ?? Vector3.Zero;
        var nearest = all.Where(static clothes => clothes.IsDue)
            .OrderBy(clothes => Vector3.DistanceSquared(clothes.Transform.Position, viewer)).Take(figuresAtOnce);
        var poses = nearest.Select(static clothes => (Clothes: clothes, Pose: clothes.CopyPose(), Version: clothes.poseVersion)).ToArray();
        isBusy = true;
        var blendSeconds = poses.Length == 1 && !Drawing.IsSoftware ? BlendSeconds : 0;   // Otherwise its frames would take long.
        // The still picture waits for them, so they get all processors unless somebody is moving something.
        var threads = Input.Busy ? Math.Max(1, Environment.ProcessorCount / 4) : Environment.ProcessorCount;
        var work = Task.Run(() =>
        {
            Parallel.ForEach(poses, new() { MaxDegreeOfParallelism = threads }, waiting =>
            {
                var (clothes, pose, version) = waiting;
                if (pose != null && Volatile.Read(ref clothes.poseVersion) == version) clothes.Fold(pose, version, blendSeconds);
            });
            Loop.Post(static () => isBusy = false);
        });
        if (Window.Offscreen) work.Wait();   // Scripts could not foresee the frame in which the folds arrive.
    }

    /// <summary>Returns null if the clothes already have the folds of this pose.</summary>
    DressedPose? CopyPose()
    {
        var pose = new DressedPose(Clothes, Skin!, Transform);
        if (!isBlended || !foldedPose!.IsLike(pose.Bones)) return pose;
        foldedVersion = poseVersion;
        isSettled = true;
        return null;
    }

    /// <summary>Runs on another thread.</summary>
    void Fold(DressedPose pose, long version, double blendSeconds)
    {
        Folds[]? folds = null;
        try { folds = pose.Fold(); }
        catch (Exception e) { Log.Error($"The clothes of {Object} could not fold", e); }
        Loop.Post(() =>
        {
            if (!this.Alive() || !IsOn || PoseVersion() != version) return;
            foldedVersion = version;
            showFolds = () => Apply(folds, pose.Bones, blendSeconds);
        });
    }

    void Apply(Folds[]? folds, FoldedPose pose, double blendSeconds)
    {
        isSettled = folds == null;   // Nobody may wait for it any longer.
        if (folds == null) return;
        hasArrival = true;
        if (awaitsFolds) blendSeconds = 0;
        awaitsFolds = false;
        for (var i = 0; i < Clothes.Count; i++) Clothes[i].BeginFolding(folds[i]);
        Skin!.BeginFolding(folds[^1]);
        foldedPose = pose;
        isFading = false;
        isBlended = false;
        Tween.Run(this, blendSeconds, share => ForEach(renderer => renderer.FoldedShare = share),
            done: () => isSettled = isBlended = true);
    }
}
