using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Owns the undo histories: one shared by all figures, and one per camera for its view.</summary>
public sealed class OperStackCom : ComSingleton<OperStackCom>
{
    const int Capacity = 50;
    const string WorkingCamera = "c_0";

    OperStackBase stack = new(Capacity);
    Dictionary<string, OperStackBase> cameraStacks = [];
    int recordedPress = -1;

    protected override void Created()
    {
        On<OperHistory>(Method.OperHistory, OnOperHistory);
        SceneCom.Get.preLoadScene += _ => Clear();
        ModelSublineCom.Get.onStartOpt += _ => RecordSelected();
        ModelSublineCom.Get.onEndOpt += _ => Start(RecordAfterDrag());
    }

    void Clear()
    {
        stack = new(Capacity);
        cameraStacks = [];
    }

    void OnOperHistory(OperHistory request)
    {
        if (request.OperType == OperHistory.Types.OperType.Last) Undo();
        if (request.OperType == OperHistory.Types.OperType.Next) Redo();
        if (request.OperType == OperHistory.Types.OperType.Clear) Clear();
    }

    public void AddCommit(IOperCommit commit) => stack.AddCommit(commit);

    /// <summary>
    /// Call this before and after changing figures. It also records any other tracked figure that has changed, because sliders and panels
    /// add no records and undo would otherwise skip their edits.
    /// </summary>
    public void RecordPoses(params IReadOnlyCollection<ArchiveActor> actors) => Ring.Get.Execute<ArchiveActor>(actor =>
    {
        var recorded = stack.CurrentOf(actor.index) as OpCommitPose;
        if (recorded == null && !actors.Contains(actor)) return;
        var current = new OpCommitPose(actor);
        if (recorded != null && recorded.Parent != current.Parent) Reparent(recorded.Placement, current);
        if (recorded?.Matches(current) != true) stack.AddCommit(current);
    });

    /// <summary>Binding or grouping a figure is not an undo step, so its records are converted to the new parent's space.</summary>
    void Reparent(Placement previous, OpCommitPose current)
    {
        foreach (var record in stack.RecordsOf(current.Subject).OfType<OpCommitPose>())
        {
            record.Placement = record.Placement.Rebase(previous, current.Placement);
            record.Parent = current.Parent;
        }
    }

    /// <summary>Call this before an edit of the selection, to make that edit one undo step.</summary>
    // Both sources are needed: a figure whose bones are shown may have only the marker, and a multi-selection has no marker.
    public void RecordSelected() => RecordPoses(
        [.. AssetsCom.SelectedActors.Union(ObjSelectCom.Get.Selected.Select(static item => item.archiveBase).OfType<ArchiveActor>())]);

    /// <summary>
    /// Call this before each change that a number field reports. A drag and a typed number both begin with a press, so each is one step.
    /// </summary>
    public void RecordSelectedOncePerPress()
    {
        if (recordedPress != Input.PressCount) RecordSelected();
        recordedPress = Input.PressCount;
    }

    // Waits for the end of the frame, when the solver has moved the body to the dragged handle.
    IEnumerator<Wait> RecordAfterDrag()
    {
        yield return Wait.FrameEnd;
        RecordSelected();
    }

    public void Undo()
    {
        RecordPoses();
        stack.Undo();
    }

    public void Redo()
    {
        RecordPoses();
        stack.Redo();
    }

    public void AddCameraCommit(ArchiveCamera camera) => AddCameraCommit(new OpCommitCamera(camera), camera.Object.Name);

    /// <summary>Records the viewpoint if it was reached in a way that added no record, so that undo can return to it.</summary>
    public void RecordViewIfMoved(ArchiveCamera camera)
    {
        var id = camera.Object.Name;
        var current = new OpCommitCamera(camera);
        var recorded = cameraStacks.GetValueOrDefault(id)?.CurrentOf(id) as OpCommitCamera;
        if (recorded?.Matches(current) != true) AddCameraCommit(current, id);
    }

    public void AddCameraCommit(IOperCommit commit, string id)
    {
        if (!cameraStacks.TryGetValue(id, out var history)) cameraStacks[id] = history = new(Capacity);
        history.AddCommit(commit);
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
