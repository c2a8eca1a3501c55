namespace Zarn;

/// <summary>
/// A set of handles with a transform. Its behaviours give it its meaning; it passes each step of the engine on to them, between a pair of
/// events.
/// </summary>
public sealed partial class Gizmo
{
    readonly GizmoHandleCollection handles;
    readonly GizmoBehaviourCollection behaviours = new();
    (Matrix4x4 WorldToClip, Rect Pixels, Vector3 DragScale) partsPlacedFor;

    public Gizmo()
    {
        handles = new(this);
        Transform.Changed += static (_, change) =>
        {
            // Not for the screen position: with two cameras it changes in every frame, and the program would never rest.
            if (change.TRSDimension == GizmoDimension.Dim3D) Drawing.InvalidateOverlays();
        };
    }

    public event Action<Gizmo>? PostEnabled, PostDisabled;
    public event Action<Gizmo>? PreUpdateBegin, PostUpdateEnd;

    public bool IsEnabled { get; private set; } = true;
    public int NumHandles => handles.Count;
    public GizmoTransform Transform { get; } = new();
    public Priority GenericHoverPriority { get; } = new();
    public Priority HoverPriority3D { get; } = new();
    public Priority HoverPriority2D { get; } = new();

    public MoveGizmo? MoveGizmo => behaviours.FindExact<MoveGizmo>();
    public RotationGizmo? RotationGizmo => behaviours.FindExact<RotationGizmo>();
    public ScaleGizmo? ScaleGizmo => behaviours.FindExact<ScaleGizmo>();
    public UniversalGizmo? UniversalGizmo => behaviours.FindExact<UniversalGizmo>();
    public ObjectTransformGizmo? ObjectTransformGizmo => behaviours.FindExact<ObjectTransformGizmo>();
    public SceneGizmo? SceneGizmo => behaviours.FindExact<SceneGizmo>();

    /// <summary>The camera in which the gizmo is hovered and dragged.</summary>
    public Camera FocusCamera => SceneGizmo?.SceneGizmoCamera.Camera ?? ZarnFocusCamera.Get!.TargetCamera;

    /// <summary>The camera that is being drawn, or else the focus camera.</summary>
    public Camera GetWorkCamera() =>
        ZarnGizmosEngine.Get is { PipelineStage: GizmosEnginePipelineStage.Render, RenderStageCamera: { } camera } ? camera : FocusCamera;

    /// <summary>Behind a camera, the parts on the screen would appear mirrored through the middle of the picture.</summary>
    internal bool IsInFrontOf(Camera camera) => camera.GetPointZDistance(Transform.Position3D) > 0;

    /// <summary>Returns null if the id is taken.</summary>
    public GizmoHandle? CreateHandle(int id)
    {
        if (handles.Contains(id)) return null;
        var handle = new GizmoHandle(this, id);
        handles.Add(handle);
        return handle;
    }

    public IGizmoHandle GetHandleById_SystemCall(int handleId) => handles.GetHandleById(handleId);
    public List<GizmoHandleHoverData> GetAllHandlesHoverData(Ray ray) => handles.GetAllHandlesHoverData(ray);
    internal void CollectHoverData(Ray ray, List<GizmoHandleHoverData> found) => handles.CollectHoverData(ray, found);

    public T AddBehaviour<T>() where T : class, IGizmoBehaviour, new()
    {
        var behaviour = new T();
        AddBehaviour(behaviour);
        return behaviour;
    }

    /// <summary>Refuses a behaviour that already belongs to a gizmo.</summary>
    public bool AddBehaviour(IGizmoBehaviour? behaviour)
    {
        if (behaviour is not { Gizmo: null }) return false;
        behaviour.Init_SystemCall(new(this));
        if (!behaviours.Add(behaviour)) return false;
        behaviour.OnAttached();
        behaviour.OnEnabled();
        Drawing.InvalidateOverlays();
        return true;
    }

    public bool RemoveBehaviour(IGizmoBehaviour behaviour)
    {
        Drawing.InvalidateOverlays();
        return behaviours.Remove(behaviour);
    }

    public List<T> GetBehavioursOfType<T>() where T : class, IGizmoBehaviour => behaviours.GetBehavioursOfType<T>();
    public List<IGizmoBehaviour> GetBehavioursOfType(Type type) => behaviours.GetBehavioursOfType(type);
    public T? GetFirstBehaviourOfType<T>() where T : class, IGizmoBehaviour => behaviours.GetFirstBehaviourOfType<T>();
    public IGizmoBehaviour? GetFirstBehaviourOfType(Type type) => behaviours.GetFirstBehaviourOfType(type);

    public void SetEnabled(bool enabled)
    {
        if (enabled == IsEnabled) return;
        Drawing.InvalidateOverlays();
        if (enabled)
        {
            IsEnabled = true;
            Tell(static behaviour => behaviour.OnGizmoEnabled());
            PostEnabled?.Invoke(this);
        }
        else
        {
            Release();
            HoverInfo = default;
            IsEnabled = false;
            Tell(static behaviour => behaviour.OnGizmoDisabled());
            PostDisabled?.Invoke(this);
        }
    }

    public void OnUpdateBegin_SystemCall()
    {
        if (!IsEnabled) return;
        // The parts follow the camera and a scale drag only here, which may be a frame after that change was drawn.
        Settings.Set(ref partsPlacedFor, (FocusCamera.WorldToClip, FocusCamera.PixelRect, TotalDragScale));
        PreUpdateBegin?.Invoke(this);
        Tell(static behaviour => behaviour.OnGizmoUpdateBegin());
    }

    public void OnUpdateEnd_SystemCall()
    {
        if (!IsEnabled) return;
        Tell(static behaviour => behaviour.OnGizmoUpdateEnd());
        PostUpdateEnd?.Invoke(this);
    }

    public void Render_SystemCall(Camera camera)
    {
        if (!IsEnabled || NumHandles == 0) return;
        if ((SceneGizmo != null) != ZarnGizmosEngine.Get!.IsSceneGizmoCamera(camera)) return;
        Tell(static (behaviour, camera) => behaviour.OnGizmoRender(camera), camera);
    }

    public void OnGUI_SystemCall()
    {
        if (IsEnabled) Tell(static behaviour => behaviour.OnGUI());
    }

    void Tell(Action<IGizmoBehaviour> hook) => Tell(static (behaviour, hook) => hook(behaviour), hook);

    void Tell<T>(Action<IGizmoBehaviour, T> hook, T argument)
    {
        for (var i = 0; i < behaviours.Count; i++)
            if (behaviours[i].IsEnabled) hook(behaviours[i], argument);
    }

    void Tell(Action<Gizmo, int>? before, Action<IGizmoBehaviour, int> hook, Action<Gizmo, int>? after, int handleId)
    {
        before?.Invoke(this, handleId);
        Tell(hook, handleId);
        after?.Invoke(this, handleId);
    }
}
