using RuruzAdi;
using Tovix.Platform;
using Tovix3.Native;
using VuVOD;

namespace Tovix3;

/// <summary>
/// Owns the undo histories: one for all edits of the scene, and one per camera for its view. An edit is whatever has changed when the
/// commands of a frame or a drag are done, so nothing has to record its own edits.
/// </summary>
public sealed class OperStackCom : ComSingleton<OperStackCom>
{
    const int Capacity = 50;
    const string WorkingCamera = "c_0";

    OperStackBase stack = new(Capacity);
    Dictionary<string, OperStackBase> cameraStacks = [];
    readonly HashSet<ArchiveBase> interrupted = [];   // nodes whose movement goes on when the commands of this frame are recorded
    OpCommitNodes? motionStep;   // the step of a movement that goes on
    SceneTracker? scene;   // null until the scene is ready
    bool isSceneLoading;
    long stepFrame = -2;   // the frame of the last undo or redo
    int? waitingSincePress;   // set while a drag or a text edit goes on

    // The drag of a slider sends many commands, and so does a typed number. A new object may follow the pointer before it is dropped.
    bool IsGestureRunning =>
        UiEvents.Editing || InputCom.Get.isGrabObj || Input.IsPointerDown && Input.PressCount == waitingSincePress;

    /// <summary>Whether changes are no edits, because the host still prepares the first scene.</summary>
    public bool IsPaused { get; set; }

    /// <summary>Raised before undo and redo. Whatever moves nodes by itself has to stop, or it would overwrite what comes back.</summary>
    public event Action? Stepping;

    protected override void Created()
    {
        On<OperHistory>(Method.OperHistory, OnOperHistory);
        SceneCom.Get.preLoadScene += _ =>
        {
            Clear();
            isSceneLoading = true;
        };
        SceneCom.Get.finLoadScene += _ => isSceneLoading = false;
        NativeBridgeCom.Get.Dispatching += RecordLateChanges;
        ModelSublineCom.Get.onStartOpt += _ => RecordLateChanges();   // looking around before a drag is no part of it
        this.Listen(UIEvent.BUTTON_CLICKED, EndGesture);
        this.Listen(UIEvent.ENGINE_CHANGED, OnEngineChanged);
    }

    void Clear()
    {
        stack = new(Capacity);
        cameraStacks = [];
        interrupted.Clear();
        motionStep = null;
        scene = null;
    }

    void OnOperHistory(OperHistory request)
    {
        if (request.OperType == OperHistory.Types.OperType.Last) Undo();
        if (request.OperType == OperHistory.Types.OperType.Next) Redo();
        if (request.OperType == OperHistory.Types.OperType.Clear) Clear();
    }

    void OnEngineChanged()
    {
        if (waitingSincePress != null) return;
        waitingSincePress = Input.PressCount;
        Start(IsGestureRunning ? WaitForGesture() : WaitForFrameEnd());
    }

    // Constraints follow their sources later in the frame.
    IEnumerator<Wait> WaitForFrameEnd()
    {
        yield return Wait.FrameEnd;
        if (waitingSincePress != null) RecordEdit();
    }

    IEnumerator<Wait> WaitForGesture()
    {
        yield return Wait.Until(() => !IsGestureRunning);
        waitingSincePress = null;
        EngineChangeCom.Get.Report();   // at the end of the frame the poses are solved
    }

    // The press of a click may have taken the focus from a number, which is a step of its own.
    void EndGesture()
    {
        if (waitingSincePress != null) RecordEdit();
    }

    void RecordEdit(bool includesMotion = false)
    {
        waitingSincePress = null;
        AssetsCom.Get.KeepEditedPreview();
        if (Loop.Frame == stepFrame) RecordLateChanges();
        else Record(AddEdit, includesMotion);
        foreach (var node in interrupted)
            if (node.Alive()) scene?.Pause(node.index);
        interrupted.Clear();
    }

    /// <summary>
    /// What changes without a command is a late effect of the last edit, such as the removal of an emptied constraint, or it happens by
    /// itself.
    /// </summary>
    void RecordLateChanges()
    {
        if (waitingSincePress == null) Record(AmendEdit);
    }

    void Record(Action<Dictionary<int, NodeState?>, int[]> record, bool includesMotion = false)
    {
        if (IsPaused || isSceneLoading || ArchiveCom.Get.isLoading || AssetsCom.Get.isPlayPreviewPose) return;
        if (scene == null)
        {
            scene = new();
            scene.Update();
            return;
        }
        var order = scene.Order;
        var changed = scene.Update(includesMotion);
        if (changed.Count > 0) record(changed, order);
    }

    void AddEdit(Dictionary<int, NodeState?> changed, int[] order)
    {
        var after = new OpCommitNodes(scene!);
        if (stack.Current is not OpCommitNodes before)
        {
            before = new(scene!);
            AddCommit(before);
        }
        before.Order = order;
        foreach (var (index, state) in changed)
        {
            before.Set(index, state);
            after.Set(index, scene!.Find(index));
        }
        AddCommit(after);
        Log.Info($"Undo step: nodes {string.Join(", ", changed.Keys)}");
    }

    void AmendEdit(Dictionary<int, NodeState?> changed, int[] order)
    {
        if (stack.Current is not OpCommitNodes current) return;
        foreach (var (index, earlier) in changed)
        {
            var now = scene!.Find(index);
            var isNewOrGone = earlier == null || now == null;
            if (!isNewOrGone) scene.Set(index, now = now! with { Edit = earlier!.Edit, Move = earlier.Move });
            if (!isNewOrGone && !current.Contains(index)) continue;
            if (!current.Contains(index)) (stack.Previous as OpCommitNodes)?.Set(index, earlier);
            current.Set(index, now);
        }
    }

    public void AddCommit(IOperCommit commit) => stack.AddCommit(commit);

    /// <summary>Call this when something else than the user starts to move a node. The whole movement is one step.</summary>
    public void BeginMotion(ArchiveBase node)
    {
        Record(AmendEdit);
        motionStep = null;
        scene?.Pause(node.index);
    }

    /// <summary>
    /// Makes a step of the movement so far. Call it before commands: what they do to the node, such as deleting it, is another step.
    /// </summary>
    public void SplitMotion(ArchiveBase node)
    {
        if (waitingSincePress != null) return;
        scene?.Resume(node.index);
        interrupted.Add(node);
        if (ContinueMotion(node)) return;
        var last = stack.Current;
        Record(AddEdit);
        if (stack.Current != last) motionStep = stack.Current as OpCommitNodes;
    }

    /// <summary>Call this before moving the node on. Commands that have left it alone do not divide the movement.</summary>
    public void MoveOn(ArchiveBase node)
    {
        const int Edited = 0;
        if (!interrupted.Contains(node) || scene?.Find(node.index) is not { } earlier) return;
        if (NodeState.Of(node)?.Follow(earlier, Edited).Edit is null or Edited) return;
        interrupted.Remove(node);
        scene.Pause(node.index);
    }

    /// <summary>Adds to the step of a movement what has been moved since. Returns false if the node has been edited in between.</summary>
    bool ContinueMotion(ArchiveBase node)
    {
        if (scene?.Find(node.index) is not { } earlier || motionStep?.Find(node.index)?.Edit != earlier.Edit) return false;
        if (NodeState.Of(node) is not { } now) return false;
        now = now with { Edit = earlier.Edit, Move = earlier.Move };
        scene.Set(node.index, now);
        motionStep.Set(node.index, now);
        return true;
    }

    public void EndMotion(ArchiveBase node)
    {
        interrupted.Remove(node);
        scene?.Resume(node.index);
        ContinueMotion(node);
        motionStep = null;
        EngineChangeCom.Get.Report();
    }

    /// <summary>Takes back the last edit. A previewed pose is taken back first, because it is what the user has seen last.</summary>
    public void Undo()
    {
        if (!AssetsCom.Get.EndPosePreview()) Step(stack.Undo);
    }

    public void Redo() => Step(stack.Redo);

    void Step(Action step)
    {
        AssetsCom.Get.EndPosePreview();   // it would put the older poses back later
        CameraCom.Get.EndAlignViewToSelected();   // the object would go on following the view
        Guard.Raise(Stepping);
        RecordEdit(includesMotion: true);
        (stack.Current as OpCommitNodes)?.Leave();
        step();
        stepFrame = Loop.Frame;
        EngineChangeCom.Get.Report();
    }

    public void AddCameraCommit(ArchiveCamera camera) => AddCameraCommit(new OpCommitCamera(camera), camera.Object.Name);

    /// <summary>Records the viewpoint if it was reached in a way that added no record, so that undo can return to it.</summary>
    public void RecordViewIfMoved(ArchiveCamera camera)
    {
        var id = camera.Object.Name;
        var current = new OpCommitCamera(camera);
        var recorded = cameraStacks.GetValueOrDefault(id)?.Current as OpCommitCamera;
        if (recorded?.Matches(current) != true) AddCameraCommit(current, id);
    }

    public void AddCameraCommit(IOperCommit commit, string id)
    {
        if (!cameraStacks.TryGetValue(id, out var history)) cameraStacks[id] = history = new(Capacity);
        history.AddCommit(commit);
    }

    /// <summary>Gives a camera another view history, or an empty one. Returns the one that it had, if any.</summary>
    internal OperStackBase? ReplaceViewHistory(ArchiveCamera camera, OperStackBase? history = null)
    {
        cameraStacks.Remove(camera.Object.Name, out var former);
        if (history != null) cameraStacks[camera.Object.Name] = history;
        return former;
    }

    /// <summary>The name of the camera that the viewport looks through. The free view counts as the working camera.</summary>
    public string GetCameraID() => LayerCom.Get.IsViewModeCamera ? CameraCom.Get.curVCameraId : WorkingCamera;

    public void UndoCamera()
    {
        CameraCom.Get.SaveVirtualCamera();   // the wheel and two-finger gestures add no record
        UndoCamera(GetCameraID());
    }

    public void RedoCamera() => RedoCamera(GetCameraID());
    public void UndoCamera(string id) => cameraStacks.GetValueOrDefault(id)?.Undo();
    public void RedoCamera(string id) => cameraStacks.GetValueOrDefault(id)?.Redo();
}
