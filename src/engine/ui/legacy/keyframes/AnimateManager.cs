/*
 * Carries out the animation commands that the panels post as events, acting on the last selected
 * actor. Creating and reading both end in ReplaceClip, which installs a new clip, fills it with
 * records and posts CLIP_CHANGE, so that a showing timeline rereads the curves. Saving runs the
 * other way, from the controller's keys through AnimationFile to a JSON file. Scanning fills the
 * controller list in AnimModel, which the timeline poses.
 */
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Opens the keyframe timeline, and creates, saves and reads the selected figure's animation.</summary>
public sealed class AnimateManager : ViewManager
{
    /// <summary>
    /// Null while no actor is selected; the handlers then return without a tip.
    /// </summary>
    static ArchiveActor? SelectedActor => AssetsCom.SelectedActors.LastOrDefault();

    public override void BindEvent()
    {
        this.Listen(AnimateEvent.TIMELINE_EVENT, OnTimeLineEvent);
        this.Listen(AnimateEvent.OPEN_ANIMATE_VIEW, OnOpenAnimateView);
        this.Listen(AnimateEvent.SAVE_ANIMATION, OnSaveAnimation);
        this.Listen(AnimateEvent.CREATE_ANIMATION, OnCreateAnimation);
        this.Listen(AnimateEvent.READ_ANIMATION, ReadAnimation);
        this.Listen(AnimateEvent.SCAN_SCENE_ANIMATION, ScanSceneAnimation);
        this.Listen(MODEL_EVENT.ADD_ANIM, OnChangeAnim);
    }

    static void OnTimeLineEvent(int e)
    {
        if (e == 0) EventManager.Post(MainEvent.START_LOADING, LOADING_STEP.CONFIG);
    }

    /// <summary>Every opening makes a fresh window.</summary>
    static void OnOpenAnimateView(bool isShow)
    {
        // Hidden windows are included, so none is left listening. OnHide comes before Dispose
        // because it stops playback and clears the shared target while the view still works.
        foreach (var view in SceneObject.All<TimelineView>(hidden: true))
        {
            view.OnHide();
            view.Dispose();
        }
        if (isShow) CreateView<TimelineView>()?.OnShow();
    }

    static void OnCreateAnimation()
    {
        if (SelectedActor is not { } actor) return;
        ReplaceClip(actor, []);
        EventManager.Tips("创建新动画");
    }

    static void ReadAnimation(FileInfo file)
    {
        // A file that yields no records leaves the actor's present clip in place, since
        // ReplaceClip is not reached.
        if (SelectedActor is not { } actor || AnimationFile.Read(file.FullName) is not { } records) return;
        ReplaceClip(actor, records);
        EventManager.Tips("添加动画成功");
    }

    /// <summary>
    /// An empty list gives an empty clip. The new clip must exist before the records are applied,
    /// and the event goes last because the timeline reads curves and poses the actor on it.
    /// </summary>
    static void ReplaceClip(ArchiveActor actor, List<AnimationDataNode> records)
    {
        var ctrl = AnimationCtrl.GetAnimationCtrl(actor.Transform);
        var player = actor.Get<ClipPlayer>() ?? actor.Add<ClipPlayer>();
        player.Automatic = false;
        player.Default = ctrl.CreateNewClip();
        AnimationFile.Apply(records, ctrl, actor.rig);
        EventManager.Post(AnimateEvent.CLIP_CHANGE);
    }

    static void OnSaveAnimation()
    {
        if (SelectedActor is not { } actor) return;
        // The typed name is trimmed, so " walk " is saved as walk.json; a blank one is replaced by
        // a time stamp.
        var name = AnimModel.Instance.saveName.Trim() is { Length: > 0 } typed ? typed : TimeTools.GetTimeStamp();
        var records = AnimationFile.Collect(AnimationCtrl.GetAnimationCtrl(actor.Transform), actor.rig);
        if (records.Count == 0) EventManager.Tips("没有可保存的骨骼关键帧");
        else if (Paths.Inside(PathTools.GetAnimationSaveFolder(), name + ".json") is not { } path) EventManager.Tips("名称无效");
        else EventManager.Tips(Files.Write(path, Json.Write(records)) ? "保存成功" : "保存失败");
    }

    static void ScanSceneAnimation()
    {
        Component[] animated = [.. SceneObject.All<Animator>(), .. SceneObject.All<ClipPlayer>(), .. SceneObject.All<AnimationCtrl>()];
        var controllers = AnimModel.Instance.animCtrl;
        controllers.Clear();
        // An object may carry several of the three components and so yield the same controller
        // more than once; Distinct keeps it from being posed twice in a frame.
        controllers.AddRange(animated.Select(static item => AnimationCtrl.GetAnimationCtrl(item.Transform)).Distinct());
    }

    /// <summary>
    /// This acts on ModModel's current model, not on the selected actor.
    /// </summary>
    static void OnChangeAnim(ResObject res)
    {
        var anim = new TovixAnim(TovixAsset.LoadFromFile(res.CachePath));
        if (ModModel.Instance.model is not { } model) return;
        AnimationCtrl.GetAnimationCtrl(model.Transform).OnChagneController(anim.GetMainController());
    }
}
