/*
 * Keeps the list of gizmos and takes them through the update, render and GUI passes.
 * Update_SystemCall finds the hovered gizmo and then lets the gizmos handle input,
 * Render_SystemCall draws them for one camera, and DrawGUI runs their GUI pass. Each pass sets
 * PipelineStage when it starts and again when it ends. The handlers attached in CreateGizmo record
 * a drag in DraggedGizmo, and CanHover refuses until that drag ends. Render cameras and scene
 * gizmo cameras both raise DrawGuides, which only passes the signal on to ZarnApp.
 */
namespace Zarn;

public enum GizmosEnginePipelineStage { Update, PostUpdate, Render, PostRender, GUI, PostGUI }

/// <summary>Owns the gizmos of the scene, and updates and draws them when <see cref="ZarnApp"/> says so.</summary>
public sealed partial class ZarnGizmosEngine : ToolkitSingleton<ZarnGizmosEngine>, IHoverableSceneEntityContainer
{
    readonly List<Gizmo> gizmos = [];
    readonly List<Camera> renderCameras = [];
    readonly List<GizmoHandleHoverData> hoverCandidates = [];
    readonly List<(Gizmo Gizmo, float Distance)> drawOrder = [];
    readonly YesNoAnswer hoverAnswer = new();

    public event Action<YesNoAnswer>? CanDoHoverUpdate;

    public GizmoEngineSettings Settings { get; } = new();

    /// <summary>The running pass, or between passes the one that finished last.</summary>
    public GizmosEnginePipelineStage PipelineStage { get; private set; }
    public Camera? RenderStageCamera => ZarnApp.Get?.RenderCamera;
    public int NumRenderCameras => renderCameras.Count;
    public Gizmo? HoveredGizmo { get; private set; }
    public Gizmo? DraggedGizmo { get; private set; }
    public bool IsAnyGizmoHovered => HoveredGizmo != null;
    public bool HasHoveredSceneEntity => IsAnyGizmoHovered;

    /// <summary>True from the end of a drag until the next update.</summary>
    public bool JustReleasedDrag { get; private set; }

    internal IReadOnlyList<Gizmo> Gizmos => gizmos;

    /// <summary>Lists the handles under the pointer, best first. Null in the program, where the pointer belongs to the viewport.</summary>
    internal Action<List<GizmoHandleHoverData>>? FillHoverData { get; set; }

    public Gizmo CreateGizmo()
    {
        var gizmo = new Gizmo();
        gizmos.Add(gizmo);
        gizmo.PreDragBegin += OnDragBegin;
        gizmo.PreDragEnd += OnDragEnd;
        return gizmo;
    }

    public void RemoveGizmo(Gizmo gizmo)
    {
        if (!gizmos.Remove(gizmo)) return;
        // A drag that never ended would block hovering and the camera for good.
        gizmo.Release();
        // Detached only after Release, so that a drag end raised by it still reaches OnDragEnd and
        // clears DraggedGizmo.
        gizmo.PreDragBegin -= OnDragBegin;
        gizmo.PreDragEnd -= OnDragEnd;
        if (HoveredGizmo == gizmo) HoveredGizmo = null;
        Drawing.InvalidateOverlays();
    }

    public bool IsRenderCamera(Camera camera) => renderCameras.Contains(camera);

    public void AddRenderCamera(Camera camera)
    {
        // Scene gizmo cameras got DrawGuides when they were created. A second subscription here
        // would signal ZarnApp twice for one drawing.
        if (IsRenderCamera(camera) || IsSceneGizmoCamera(camera)) return;
        renderCameras.Add(camera);
        camera.Guides += DrawGuides;
        Drawing.InvalidateOverlays();
    }

    public void RemoveRenderCamera(Camera camera)
    {
        if (!renderCameras.Remove(camera)) return;
        camera.Guides -= DrawGuides;
        camera.Redraw();
    }

    public void Update_SystemCall()
    {
        foreach (var gizmoCamera in sceneGizmoCameras) gizmoCamera.Update_SystemCall();
        PipelineStage = GizmosEnginePipelineStage.Update;
        JustReleasedDrag = false;
        // Asked before HoveredGizmo is cleared, so that listeners of CanDoHoverUpdate can still
        // read the gizmo hovered in the previous update.
        var canHover = CanHover();
        HoveredGizmo = null;
        // Index loops, because behaviours may create or remove gizmos.
        for (var i = 0; i < gizmos.Count; i++) gizmos[i].OnUpdateBegin_SystemCall();

        hoverCandidates.Clear();
        if (canHover) FillHoverData?.Invoke(hoverCandidates);
        var hover = new GizmoHoverInfo();
        if (hoverCandidates is [var best, ..])
        {
            HoveredGizmo = best.Gizmo;
            hover = new(IsHovered: true, best.HandleId, best.HandleDimension, best.HoverPoint);
        }

        for (var i = 0; i < gizmos.Count; i++)
        {
            var gizmo = gizmos[i];
            // The gizmos all get the same handle data, but the flag is true only for the owner of
            // the best handle. Without a candidate HoveredGizmo is null, and the flag is false for
            // all of them.
            gizmo.UpdateHandleHoverInfo_SystemCall(hover with { IsHovered = gizmo == HoveredGizmo });
            gizmo.HandleInputDeviceEvents_SystemCall();
            gizmo.OnUpdateEnd_SystemCall();
        }
        PipelineStage = GizmosEnginePipelineStage.PostUpdate;
    }

    public void Render_SystemCall(Camera renderCamera)
    {
        PipelineStage = GizmosEnginePipelineStage.Render;
        if (IsRenderCamera(renderCamera) || IsSceneGizmoCamera(renderCamera))
        {
            drawOrder.Clear();
            foreach (var gizmo in gizmos)
                drawOrder.Add((gizmo, Vector3.DistanceSquared(gizmo.Transform.Position3D, renderCamera.Transform.Position)));
            // Farthest first, so that nearer gizmos are drawn later: squared distances of 4 and 25
            // are drawn in the order 25, 4.
            if (Settings.EnableGizmoSorting) drawOrder.Sort(static (a, b) => b.Distance.CompareTo(a.Distance));
            foreach (var (gizmo, _) in drawOrder) gizmo.Render_SystemCall(renderCamera);
        }
        PipelineStage = GizmosEnginePipelineStage.PostRender;
    }

    protected override void Created() => GUI.AddPass(this, DrawGUI);

    /// <summary>
    /// RemoveRenderCamera takes the last camera off the list, which is what ends the loop, and also
    /// detaches DrawGuides from it.
    /// </summary>
    protected override void Destroyed()
    {
        while (renderCameras is [.., var last]) RemoveRenderCamera(last);
    }

    static void DrawGuides(Camera camera) => ZarnApp.Get?.OnSceneDrawn();

    void DrawGUI()
    {
        PipelineStage = GizmosEnginePipelineStage.GUI;
        for (var i = 0; i < gizmos.Count; i++) gizmos[i].OnGUI_SystemCall();
        PipelineStage = GizmosEnginePipelineStage.PostGUI;
    }

    /// <summary>
    /// A running drag or a hovered UI element settles the question before the listeners are asked.
    /// After that, one no is enough to refuse.
    /// </summary>
    bool CanHover()
    {
        if (DraggedGizmo != null || ZarnScene.Get?.IsAnyUIElementHovered() == true) return false;
        CanDoHoverUpdate?.Invoke(hoverAnswer.Reset());
        return !hoverAnswer.HasNo;
    }

    /// <summary>
    /// HoveredGizmo stays set for the rest of this update. The next one clears it, because CanHover
    /// refuses while DraggedGizmo is set.
    /// </summary>
    void OnDragBegin(Gizmo gizmo, int handleId) => DraggedGizmo = gizmo;

    void OnDragEnd(Gizmo gizmo, int handleId)
    {
        DraggedGizmo = null;
        JustReleasedDrag = true;
    }
}
