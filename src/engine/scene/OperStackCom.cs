using VuVOD;

namespace Tovix3;

/// <summary>Undo and redo: one history of all figures, and one for the view of each camera.</summary>
public sealed class OperStackCom : ComSingleton<OperStackCom>
{
    const int StepsKept = 50;
    const string WorkingView = "c_0";

    OperStackBase stack = new(StepsKept);
    Dictionary<string, OperStackBase> cameraStacks = [];

    static CameraCom cameraCom => World.Com<CameraCom>();

    protected override void Created()
    {
        On<OperHistory>(Method.OperHistory, OnOperHistory);
        World.Com<SceneCom>().preLoadScene += _ => (stack, cameraStacks) = (new(StepsKept), []);
        // A drag tells only how the figure stands after it.
        World.Com<ModelSublineCom>().onStartOpt += _ => Ring.Get.Execute<ArchiveActor, SelectedTarget>((actor, _) => Remember(actor));
    }

    void OnOperHistory(OperHistory request)
    {
        if (request.OperType == OperHistory.Types.OperType.Last) Undo();
        if (request.OperType == OperHistory.Types.OperType.Next) Redo();
    }

    public void AddCommit(IOperCommit commit) => stack.AddCommit(commit);

    /// <summary>
    /// Before and after a figure changes; nothing happens when the history knows that state. Sliders and panels make no
    /// records of their own: without this one, undo would leap back over what they did, and it would be lost.
    /// </summary>
    public void Remember(ArchiveActor actor)
    {
        var now = new OpCommitPose(actor);
        if (stack.Present(actor.index) is not OpCommitPose known || !known.IsLike(now)) stack.AddCommit(now);
    }

    public void Undo()
    {
        RememberKnown();
        stack.Undo();
    }

    public void Redo()
    {
        RememberKnown();
        stack.Redo();
    }

    void RememberKnown() => Ring.Get.Execute<ArchiveActor>(actor =>
    {
        if (stack.Present(actor.index) != null) Remember(actor);
    });

    // Cameras.

    public void AddCameraCommit(ArchiveCamera camera) => AddCameraCommit(new OpCommitCamera(camera), camera.Object.Name);

    public void AddCameraCommit(IOperCommit commit, string id)
    {
        if (!cameraStacks.TryGetValue(id, out var history)) cameraStacks[id] = history = new(StepsKept);
        history.AddCommit(commit);
    }

    /// <summary>The camera that the view looks through; the free view is one too.</summary>
    public string GetCameraID() => World.Com<LayerCom>().IsViewModeCamera ? cameraCom.curVCameraId : WorkingView;

    public void UndoCamera() => UndoCamera(GetCameraID());
    public void RedoCamera() => RedoCamera(GetCameraID());
    public void UndoCamera(string id) => cameraStacks.GetValueOrDefault(id)?.Undo();
    public void RedoCamera(string id) => cameraStacks.GetValueOrDefault(id)?.Redo();
}
