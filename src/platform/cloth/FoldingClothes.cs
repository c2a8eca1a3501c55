using System.Numerics;

namespace Tovix.Platform;

/// <summary>
/// Folds a figure's clothes whenever its pose has come to rest. All figures share one background thread, and those that are nearest to the
/// camera come first. While a figure moves, it keeps its folds, which fade the more its pose differs from the one that they belong to.
/// </summary>
/// <remarks>Folds follow from the pose alone, so nothing of them is saved.</remarks>
public sealed class FoldingClothes : Component, ISettle
{
    const double RestSeconds = 0.05;
    const double BlendSeconds = 0.15;
    const int MovingFrames = 5;   // After so many changes in succession, a figure is moving.
    const float FadeFromDegrees = 15;
    const float FadeToDegrees = 60;

    static readonly List<FoldingClothes> all = [];
    static bool isBusy;

    long poseVersion;
    long foldedVersion;
    double changeTime;
    int changedFrames;   // in succession
    bool isSettled;
    bool isFading;
    bool isBlended;   // whether the folds were reached before the figure moved again
    FoldedPose? foldedPose;

    /// <summary>From the innermost to the outermost.</summary>
    [Template] public List<SkinnedRenderer> Clothes { get; set; } = [];
    [Template] public SkinnedRenderer? Skin { get; set; }

    /// <summary>Whether clothes will fold soon. Those of a figure that keeps moving do not count.</summary>
    public static bool IsAnySettling => all.Exists(static clothes => !clothes.isSettled && clothes.changedFrames < MovingFrames);

    protected override void TurnedOn() => all.Add(this);
    protected override void TurnedOff() => all.Remove(this);

    void ISettle.Settle(in Frame frame)
    {
        var version = PoseVersion();
        if (version != poseVersion)
        {
            poseVersion = version;
            changeTime = Clock.Now;
            changedFrames++;
            isSettled = false;
            Fade();
            return;
        }
        changedFrames = 0;
        if (!isBusy && IsDue) FoldNearest();
    }

    bool IsDue => foldedVersion != poseVersion && Clock.Now - changeTime >= RestSeconds;

    long PoseVersion()
    {
        var latest = 0L;
        foreach (var bone in Skin!.Bones) latest = Math.Max(latest, bone.Version);
        return latest;
    }

    void Fade()
    {
        Tween.Stop(this);
        if (foldedPose == null) return;
        if (!isFading) Clothes.ForEach(static renderer => renderer.BeginFolding(null));
        isFading = true;
        for (var i = 0; i < Clothes.Count; i++)
            Clothes[i].FoldedShare = Maths.SmoothStep(FadeFromDegrees, FadeToDegrees, foldedPose.DegreesSince(piece: i));
    }

    static void FoldNearest()
    {
        var camera = Camera.All.Find(static camera => !camera.Interface);
        var viewer = camera?.Transform.Position ?? Vector3.Zero;
        all.Where(static clothes => clothes.IsDue).MinBy(clothes => Vector3.DistanceSquared(clothes.Transform.Position, viewer))!.Fold();
    }

    void Fold()
    {
        var version = poseVersion;
        var pose = new DressedPose(Clothes, Skin!, Transform.WorldToLocal);
        if (isBlended && foldedPose!.IsLike(pose.Bones))
        {
            foldedVersion = version;
            isSettled = true;
            return;
        }
        isBusy = true;
        var folding = Task.Run(pose.Fold);
        if (Window.Offscreen)
        {
            Task.WaitAny(folding);   // Scripts could not foresee the frame in which the folds arrive.
            Loop.Post(Arrive);
        }
        else folding.ContinueWith(_ => Loop.Post(Arrive));

        void Arrive()
        {
            isBusy = false;
            if (this.Alive() && IsOn && PoseVersion() == version) Apply(folding, pose.Bones);
        }
    }

    void Apply(Task<Folds[]> folding, FoldedPose pose)
    {
        foldedVersion = poseVersion;
        isSettled = folding.IsFaulted;   // Nobody may wait for it any longer.
        foreach (var (renderer, folds) in Clothes.Zip(folding.Result)) renderer.BeginFolding(folds);
        foldedPose = pose;
        isFading = false;
        isBlended = false;
        Tween.Run(this, BlendSeconds, share => Clothes.ForEach(renderer => renderer.FoldedShare = share),
            done: () => isSettled = isBlended = true);
    }
}
