using Tovix.Platform;
using VuVOD;

namespace Tovix3;

/// <summary>Undo and redo: one history of all figures, and one for the view of each camera.</summary>
public sealed class OperStackCom : ComSingleton<OperStackCom>
{
    const int StepsKept = 50;
    const string WorkingView = "c_0";

    OperStackBase stack = new(StepsKept);
    Dictionary<string, OperStackBase> cameraStacks = [];

    protected override void Created()
    {
        On<OperHistory>(Method.OperHistory, OnOperHistory);
        SceneCom.Get.preLoadScene += _ => (stack, cameraStacks) = (new(StepsKept), []);
        ModelSublineCom.Get.onStartOpt += _ => RecordSelected();
        ModelSublineCom.Get.onEndOpt += _ => Start(AfterDrag());
    }

    void OnOperHistory(OperHistory request)
    {
        if (request.OperType == OperHistory.Types.OperType.Last) Undo();
        if (request.OperType == OperHistory.Types.OperType.Next) Redo();
    }

    public void AddCommit(IOperCommit commit) => stack.AddCommit(commit);

    /// <summary>
    /// Before and after figures change. Others that were changed meanwhile get a record too: sliders and panels make none of
    /// their own, and undo would leap back over what they did.
    /// </summary>
    public void RecordPoses(params IReadOnlyCollection<ArchiveActor> about) => Ring.Get.Execute<ArchiveActor>(actor =>
    {
        var known = stack.Present(actor.index) as OpCommitPose;
        if (known == null && !about.Contains(actor)) return;
        var now = new OpCommitPose(actor);
        if (known != null && known.Parent != now.Parent) Reparent(known.Placement, now);
        if (known?.Matches(now) != true) stack.AddCommit(now);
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

    // Of a figure whose bones are shown nothing needs to be selected; among several, nothing has the marker.
    void RecordSelected() => RecordPoses([.. Ring.Get.GetGoEntities<ArchiveActor>().Where(static e => e.Get<SelectedTarget>() != null).Select(static e => e.Get<ArchiveActor>()!)
        .Union(ObjSelectCom.Get.Selected.Select(static item => item.archiveBase).OfType<ArchiveActor>())]);

    // Not before the body has followed the handle.
    IEnumerator<Wait> AfterDrag()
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

    // Cameras.

    public void AddCameraCommit(ArchiveCamera camera) => AddCameraCommit(new OpCommitCamera(camera), camera.Object.Name);

    public void AddCameraCommit(IOperCommit commit, string id)
    {
        if (!cameraStacks.TryGetValue(id, out var history)) cameraStacks[id] = history = new(StepsKept);
        history.AddCommit(commit);
    }

    /// <summary>The camera that the view looks through; the free view is one too.</summary>
    public string GetCameraID() => LayerCom.Get.IsViewModeCamera ? CameraCom.Get.curVCameraId : WorkingView;

    public void UndoCamera() => UndoCamera(GetCameraID());
    public void RedoCamera() => RedoCamera(GetCameraID());
    public void UndoCamera(string id) => cameraStacks.GetValueOrDefault(id)?.Undo();
    public void RedoCamera(string id) => cameraStacks.GetValueOrDefault(id)?.Redo();
}
