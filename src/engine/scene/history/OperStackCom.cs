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
    const string Detour = "";   // has a history of its own, under a name that no camera has

    readonly List<Motion> motions = [];
    readonly List<PendingEdit> pending = [];   // in the order in which they were asked for
    List<PendingEdit>? askedLater;   // than the one that has been made just now; null when that is recorded
    OperStackBase stack = new(Capacity);
    Dictionary<string, OperStackBase> cameraStacks = [];
    SceneTracker? scene;   // null until the scene is ready
    Gesture? gesture;   // the edit that is not recorded yet
    long stepFrame = -2;   // the frame of the last undo or redo
    long arrivalFrame = -2;   // the frame of the last pending edit, whose commands run in the next one

    /// <summary>Whether a finger or button is down, or an edit is not recorded yet, which would take in whatever else changes.</summary>
    public bool IsEditing => Input.IsPointerDown || gesture != null || askedLater != null;

    /// <summary>Whether something that has been asked for is not in the scene yet, such as a prop that is being downloaded.</summary>
    public bool IsExpecting => Loop.Frame == arrivalFrame || pending.Exists(static edit => edit.IsExpected);

    protected override void Created()
    {
        On<OperHistory>(Method.OperHistory, OnOperHistory);
        SceneCom.Get.preLoadScene += _ => Clear();
        NativeBridgeCom.Get.Dispatching += BeforeCommands;
        NativeBridgeCom.Get.Dispatched += AfterCommands;
        ModelSublineCom.Get.onStartOpt += _ =>
        {
            Record();
            OnEngineChanged();
            foreach (var motion in motions) motion.IsEdited = ObjSelectCom.Get.IsSelected(motion.Node);
        };
        this.Listen(UIEvent.BUTTON_CLICKED, () =>
        {
            if (gesture != null) Record();   // the press may have taken the focus from a number, which is a step of its own
        });
        this.Listen(UIEvent.ENGINE_CHANGED, OnEngineChanged);
    }

    void Clear()
    {
        stack = new(Capacity);
        cameraStacks = [];
        motions.Clear();
        pending.Clear();
        askedLater = null;
        scene = null;
    }

    void OnOperHistory(OperHistory request)
    {
        if (request.OperType == OperHistory.Types.OperType.Last) Undo();
        if (request.OperType == OperHistory.Types.OperType.Next) Redo();
        if (request.OperType != OperHistory.Types.OperType.Clear) return;
        Clear();
        CameraCom.Get.SaveVirtualCamera();   // view undo returns to the first view of the scene
    }

    void OnEngineChanged()
    {
        if (gesture != null) return;
        gesture = new(NativeBridgeCom.Get.IsHostActing);
        Start(RecordAfter(gesture));
    }

    IEnumerator<Wait> RecordAfter(Gesture edit)
    {
        if (edit.IsRunning) yield return Wait.Until(() => !edit.IsRunning);
        yield return Wait.FrameEnd;   // poses are solved and constraints follow their sources later in the frame
        if (gesture != edit) yield break;
        Record();
        // Not earlier in the frame: what an ended motion takes along has only followed by now, and belongs to the same step.
        motions.RemoveAll(static motion => motion.HasEnded);
    }

    void BeforeCommands()
    {
        foreach (var motion in motions) motion.Settle();
        // Whoever drags or types goes on with the same edit, unless the commands are not his.
        if (gesture == null || gesture.IsEarlierText || UiEvents.Editing && NativeBridgeCom.Get.IsHostActing) Record();
    }

    void AfterCommands()
    {
        if (gesture != null) return;
        if (motions.Count == 0) return;
        var moving = Moving;
        foreach (var motion in motions) motion.IsEdited = scene?.IsEdited(motion.Node, moving) == true;
    }

    /// <summary>
    /// Records what has changed since the last time. If no edit has been reported, the changes are late effects of the last one, such as
    /// the removal of an emptied constraint, or happen by themselves.
    /// </summary>
    void Record()
    {
        var isEdit = (gesture != null || EngineChangeCom.Get.IsPending) && Loop.Frame != stepFrame;
        gesture = null;
        if (ArchiveCom.Get.isLoading) return;
        using var own = TemporaryMode.SuspendAll(isForHistory: true);
        if (scene == null)
        {
            scene = new();
            scene.Update(Moving);
            AddCommit(new OpCommitNodes(scene) { Order = scene.Order });
            return;
        }
        var edited = new Dictionary<int, NodeVersion?>();
        var moved = new Dictionary<int, NodeVersion?>();
        foreach (var (index, earlier) in scene.Update(Moving))
        {
            var motion = motions.Find(motion => motion.Node.index == index && motion.Node.Alive() && !motion.IsEdited);
            if (motion == null ? !isEdit : motion.Result == earlier) Amend(index, earlier);
            else (motion == null ? edited : moved)[index] = earlier;
            motion?.Result = scene.Find(index);
        }
        AddEdit(edited);
        AddEdit(moved);
        if (stack.Current is OpCommitNodes current) current.Order = scene.Order;
        if (!isEdit) return;
        foreach (var motion in motions) motion.IsEdited = false;
    }

    void AddEdit(Dictionary<int, NodeVersion?> changed)
    {
        if (changed.Count == 0) return;
        pending.RemoveAll(edit => edit.IsTakenBack && askedLater?.Contains(edit) != true);   // like steps that could have been redone
        if (stack.Current is not OpCommitNodes before) AddCommit(before = new(scene!));
        var after = new OpCommitNodes(scene!) { Order = scene!.Order };
        foreach (var (index, earlier) in changed)
        {
            before.Nodes[index] = earlier;
            after.Nodes[index] = scene.Find(index);
        }
        AddCommit(after);
        foreach (var edit in askedLater ?? [])
            if (edit.After == before) edit.After = after;
        Log.Info($"Undo step: nodes {string.Join(", ", changed.Keys)}");
    }

    /// <summary>Counts a change as a part of the last edit.</summary>
    void Amend(int index, NodeVersion? earlier)
    {
        var now = scene!.Find(index);
        if (earlier != null && now != null)
        {
            earlier.State = now.State;
            scene.Set(index, earlier);
        }
        else if (stack.Current is OpCommitNodes current)
        {
            if (!current.Nodes.ContainsKey(index)) (stack.Previous as OpCommitNodes)?.Nodes[index] = earlier;
            current.Nodes[index] = now;
        }
    }

    public void AddCommit(IOperCommit commit) => stack.AddCommit(commit);

    /// <summary>Call this before something that sends no commands moves a node, and end the motion after it.</summary>
    /// <inheritdoc cref="Motion(ArchiveBase, Action?)"/>
    public Motion BeginMotion(ArchiveBase node, Action? settle = null)
    {
        Record();
        motions.RemoveAll(motion => motion.HasEnded && motion.Node == node);   // in this frame
        var motion = new Motion(node, settle);
        motions.Add(motion);
        return motion;
    }

    /// <summary>What moves by itself at the moment. Such movement is no edit.</summary>
    public MovingNodes Moving => MovingNodes.Find(motions.Select(static motion => motion.Node).Where(static node => node.Alive()));

    internal PendingEdit BeginPending(Action? cancel, bool isAwaited)
    {
        Record();
        pending.RemoveAll(static edit => edit.IsTakenBack);   // like steps that could have been redone
        pending.Add(new(stack.Current, stack.Next, cancel, isAwaited));
        return pending[^1];
    }

    internal PendingEdit BeginRest()
    {
        pending.Add(new(after: null, undone: null, cancel: null, isAwaited: true));   // after no step, so undo does not find it
        return pending[^1];
    }

    internal void MakePending(PendingEdit edit)
    {
        if (edit.IsDue && pending.Contains(edit)) Start(MakeBetweenEdits(edit));
    }

    IEnumerator<Wait> MakeBetweenEdits(PendingEdit edit)
    {
        // An undo may be waiting that was asked for before. Again, because another edit may be made first.
        while (IsEditing || NativeBridge.HasCommands) yield return Wait.Frame;
        if (!edit.IsDue || !pending.Contains(edit)) yield break;
        askedLater = pending[(pending.IndexOf(edit) + 1)..];
        pending.Remove(edit);
        try
        {
            arrivalFrame = Loop.Frame;
            edit.MakeNow();
            yield return Wait.Frame;   // its commands run and are recorded
            do yield return Wait.Frame;
            while (gesture != null);
        }
        finally
        {
            askedLater = null;
        }
    }

    internal void DropPending(PendingEdit edit) => pending.Remove(edit);

    /// <summary>Completed once the scene holds everything that has been asked for, or the rest cannot come or takes too long.</summary>
    public Task WaitForPending()
    {
        var arrival = new TaskCompletionSource();
        Start(AwaitPending());
        return arrival.Task;

        IEnumerator<Wait> AwaitPending()
        {
            if (IsExpecting) yield return Wait.Until(() => !IsExpecting);
            arrival.SetResult();
        }
    }

    /// <summary>Returns whether the user has asked for something since the last edit that has not come yet.</summary>
    bool TakeBackPending()
    {
        if (pending.Count == 0) return false;
        Record();
        var last = pending.FindLast(edit => !edit.IsTakenBack && edit.After == stack.Current);
        if (last == null) return false;
        last.IsTakenBack = true;
        if (last.Cancel == null) return true;
        pending.Remove(last);
        last.Cancel();
        return true;
    }

    /// <summary>Takes back the last edit. A previewed pose is taken back first, because it is what the user has seen last.</summary>
    public void Undo()
    {
        Record();   // what the user has just made of a previewed pose is a step of its own
        if (TakeBackPending() || TemporaryMode.EndAll()) return;
        Record();
        if (stack.Previous is OpCommitNodes { IsReached: true }) stack.Undo();   // this alone would change nothing
        SplitCompositions();
        Step(stack.Undo);
    }

    /// <summary>
    /// Makes a step of what somebody has composed through a camera, if the next undo would take that back together with the edit that made
    /// or moved the camera. Otherwise looking around is none, and never in the free view.
    /// </summary>
    void SplitCompositions()
    {
        if (stack is not { Previous: OpCommitNodes before, Current: OpCommitNodes placed }) return;
        var composed = new OpCommitNodes(scene!) { Order = placed.Order };
        foreach (var (index, version) in placed.Nodes) composed.Nodes[index] = version;   // for what could be redone
        var isSplit = false;
        foreach (var (index, earlier) in before.Nodes)
        {
            if (scene!.Find(index) is not { IsComposed: true } version || version.Place == earlier?.Place) continue;
            if (Ring.Get.GetGoEntity(index)?.Get<ArchiveCamera>() is { cameraIndex: 0 }) continue;
            composed.Nodes[index] = version;   // later records refer to it
            placed.Nodes[index] = version.SplitComposition();
            isSplit = true;
        }
        if (isSplit) stack.Insert(composed);
    }

    public void Redo()
    {
        TemporaryMode.EndAll();
        Record();
        if (pending.Find(edit => edit.IsTakenBack && edit.After == stack.Current) is { } asked)
        {
            asked.IsTakenBack = false;
            MakePending(asked);
        }
        else if (!pending.Exists(edit => edit.After == stack.Current && edit.Undone == stack.Next)) Step(stack.Redo);
    }

    void Step(Action step)
    {
        step();
        stepFrame = Loop.Frame;
        EngineChangeCom.Get.Report();
    }

    public void AddCameraCommit(ArchiveCamera camera) => AddCameraCommit(new OpCommitCamera(camera), HistoryOf(camera));

    /// <summary>Records the viewpoint if it was reached in a way that added no record, so that undo can return to it.</summary>
    public void RecordViewIfMoved(ArchiveCamera camera)
    {
        var id = HistoryOf(camera);
        var current = new OpCommitCamera(camera);
        var recorded = cameraStacks.GetValueOrDefault(id)?.Current as OpCommitCamera;
        if (recorded?.Matches(current) != true) AddCameraCommit(current, id);
    }

    public void AddCameraCommit(IOperCommit commit, string id)
    {
        if (!cameraStacks.TryGetValue(id, out var history)) cameraStacks[id] = history = new(Capacity);
        history.AddCommit(commit);
    }

    static string HistoryOf(ArchiveCamera camera) =>
        CameraCom.Get.IsOnDetour && camera == CameraCom.Get.Viewed ? Detour : camera.Object.Name;

    internal void ForgetDetour() => cameraStacks.Remove(Detour);

    /// <summary>The name of the camera that the viewport looks through. The free view counts as the working camera.</summary>
    public string GetCameraID() => LayerCom.Get.IsViewModeCamera ? CameraCom.Get.curVCameraId : WorkingCamera;

    public void UndoCamera()
    {
        CameraCom.Get.SaveVirtualCamera();   // the wheel and two-finger gestures add no record
        UndoCamera(GetCameraID());
    }

    public void RedoCamera() => RedoCamera(GetCameraID());
    public void UndoCamera(string id) => ViewsOf(id)?.Undo();
    public void RedoCamera(string id) => ViewsOf(id)?.Redo();

    /// <summary>Null for a camera that has no history, or has to stay where it is.</summary>
    OperStackBase? ViewsOf(string id) =>
        CameraCom.FindByName(id) is { } camera && !CameraCom.Get.Keeps(camera) ? cameraStacks.GetValueOrDefault(HistoryOf(camera)) : null;
}
