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
    OperStackBase stack = new(Capacity);
    Dictionary<string, OperStackBase> cameraStacks = [];
    SceneTracker? scene;   // null until the scene is ready
    Gesture? gesture;   // the edit that is not recorded yet
    bool isSceneLoading;
    long stepFrame = -2;   // the frame of the last undo or redo

    /// <summary>Whether changes are no edits, because the host still prepares the first scene.</summary>
    public bool IsPaused { get; set; }

    protected override void Created()
    {
        On<OperHistory>(Method.OperHistory, OnOperHistory);
        SceneCom.Get.preLoadScene += _ =>
        {
            Clear();
            isSceneLoading = true;
        };
        SceneCom.Get.finLoadScene += _ => isSceneLoading = false;
        NativeBridgeCom.Get.Dispatching += BeforeCommands;
        NativeBridgeCom.Get.Dispatched += AfterCommands;
        ModelSublineCom.Get.onStartOpt += _ =>
        {
            BeginMovement();
            OnEngineChanged();
        };
        this.Listen(UIEvent.BUTTON_CLICKED, EndGesture);
        this.Listen(UIEvent.ENGINE_CHANGED, OnEngineChanged);
    }

    static bool IsHostActing => NativeBridgeCom.Get.HostFrame == Loop.Frame;

    void Clear()
    {
        stack = new(Capacity);
        cameraStacks = [];
        motions.Clear();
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
        if (gesture != null) return;
        gesture = new(IsHostActing);
        Start(RecordAfter(gesture));
    }

    IEnumerator<Wait> RecordAfter(Gesture edit)
    {
        if (edit.IsRunning) yield return Wait.Until(() => !edit.IsRunning);
        yield return Wait.FrameEnd;   // poses are solved and constraints follow their sources later in the frame
        if (gesture == edit) RecordEdit();
    }

    // The press of a click may have taken the focus from a number, which is a step of its own.
    void EndGesture()
    {
        if (gesture != null) RecordEdit();
    }

    /// <summary>What has happened before a movement, such as looking around, is no part of it.</summary>
    void BeginMovement()
    {
        EndGesture();
        Record(isEdit: false);
    }

    void BeforeCommands()
    {
        foreach (var motion in motions) motion.Settle();
        if (UiEvents.Editing && IsHostActing || gesture is { IsEarlierText: true }) EndGesture();
        if (gesture == null) Record(isEdit: false);
    }

    void AfterCommands()
    {
        if (gesture != null) return;
        foreach (var motion in motions) motion.IsEdited = scene?.HasChanged(motion.Node) == true;
    }

    void RecordEdit()
    {
        gesture = null;
        Record(isEdit: Loop.Frame != stepFrame);
        motions.RemoveAll(static motion => motion.HasEnded);
        foreach (var motion in motions) motion.IsEdited = false;
    }

    /// <param name="isEdit">
    /// Whether commands or the user have made the changes. Otherwise they are late effects of the last edit, such as the removal of an
    /// emptied constraint, or happen by themselves.
    /// </param>
    void Record(bool isEdit)
    {
        if (IsPaused || isSceneLoading || ArchiveCom.Get.isLoading) return;
        using var own = TemporaryMode.SuspendAll();
        if (scene == null)
        {
            scene = new();
            scene.Update();
            return;
        }
        var order = scene.Order;
        var edited = new Dictionary<int, NodeState?>();
        var moved = new Dictionary<int, NodeState?>();
        foreach (var (index, earlier) in scene.Update())
        {
            var motion = motions.Find(motion => motion.Node.index == index && motion.Node.Alive() && !motion.IsEdited);
            if (motion?.Step?.Find(index) is { } last && last.Edit == earlier?.Edit) Amend(motion.Step, index, earlier);
            else if (motion != null) moved[index] = earlier;
            else if (isEdit) edited[index] = earlier;
            else if (stack.Current is OpCommitNodes current) Amend(current, index, earlier);
        }
        AddEdit(edited, order);
        AddEdit(moved, scene.Order);
        foreach (var motion in motions)
            if (moved.ContainsKey(motion.Node.index)) motion.Step = stack.Current as OpCommitNodes;
    }

    void AddEdit(Dictionary<int, NodeState?> changed, int[] order)
    {
        if (changed.Count == 0) return;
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

    void Amend(OpCommitNodes step, int index, NodeState? earlier)
    {
        var now = scene!.Find(index);
        var isNewOrGone = earlier == null || now == null;
        if (!isNewOrGone) scene.Set(index, now = now! with { Edit = earlier!.Edit, Move = earlier.Move });
        if (!isNewOrGone && !step.Contains(index)) return;
        if (!step.Contains(index)) (stack.Previous as OpCommitNodes)?.Set(index, earlier);
        step.Set(index, now);
    }

    public void AddCommit(IOperCommit commit) => stack.AddCommit(commit);

    /// <summary>Call this before something that sends no commands moves a node, and end the motion after it.</summary>
    /// <inheritdoc cref="Motion(ArchiveBase, Action?)"/>
    public Motion BeginMotion(ArchiveBase node, Action? settle = null)
    {
        BeginMovement();
        var motion = new Motion(node, settle);
        motions.Add(motion);
        return motion;
    }

    /// <summary>Takes back the last edit. A previewed pose is taken back first, because it is what the user has seen last.</summary>
    public void Undo()
    {
        if (TemporaryMode.EndAll()) return;
        RecordEdit();
        if (stack.Previous is OpCommitNodes { IsReached: true }) Step(stack.Undo);   // this alone would change nothing
        Step(stack.Undo);
    }

    public void Redo()
    {
        TemporaryMode.EndAll();
        Step(stack.Redo);
    }

    void Step(Action step)
    {
        RecordEdit();
        (stack.Current as OpCommitNodes)?.Leave();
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
