/*
 * Links a gizmo to its target objects: the setters store targets, pivot, space and channels, and
 * then refresh the gizmo's position or rotation to match. PivotOf picks the point for the chosen
 * pivot kind, both for placing the gizmo here and for turning and scaling objects in the drag
 * code. Refreshes do nothing while the gizmo is dragged or when no target is alive. Undo and redo
 * of an object transform also lead to a refresh, for which the gizmo listens between OnAttached
 * and OnDetached.
 */
namespace Zarn;

/// <summary>
/// Global is the zero value and thus the space that a new gizmo starts with.
/// </summary>
public enum GizmoSpace { Global, Local }

/// <summary>
/// The group centre is the zero value and thus the default. It is also the fallback when a pivot
/// kind needs an object and there is no live one.
/// </summary>
public enum GizmoObjectTransformPivot { ObjectGroupCenter, ObjectMeshPivot, ObjectCenterPivot, CustomWorldPivot, CustomObjectLocalPivot }

/// <summary>
/// Applies the drags of a transform gizmo to scene objects, and keeps the gizmo on them between drags. A drag blocks all setters.
/// </summary>
public sealed partial class ObjectTransformGizmo : GizmoBehaviour
{
    public enum TargetObjectMode { Multiple, Single }

    [Flags]
    public enum Channels { None = 0, Position = 1, Rotation = 2, Scale = 4, All = Position | Rotation | Scale }

    /// <summary>
    /// Used for the group's box and for a single object's box, so both kinds of centre are measured
    /// alike.
    /// </summary>
    static readonly ObjectBounds.QueryConfig boundsQuery = new(WorldObjectTypeHelper.AllCombined, NoVolumeSize: new(1e-6f));

    readonly Shareable<ObjectTransformGizmoSettings> settings = new();
    readonly Dictionary<SceneObject, Vector3> customLocalPivots = [];
    /// <summary>
    /// Looked up again for each object on every drag update, so an entry added or removed in
    /// mid-drag counts from the next update.
    /// </summary>
    readonly Dictionary<SceneObject, ObjectRestrictions> restrictions = [];
    TargetObjectMode targetObjectMode;
    /// <summary>
    /// May be a live collection of the caller's, or null for no targets. Read it through
    /// LiveTargets where destroyed objects must not turn up.
    /// </summary>
    IEnumerable<SceneObject>? targetObjects;
    SceneObject? pivotObject;

    public ObjectTransformGizmoSettings Settings => settings.Value;
    public ObjectTransformGizmoSettings? SharedSettings { get => settings.Shared; set => settings.Shared = value; }
    public GizmoObjectTransformPivot TransformPivot { get; private set; }
    public bool IsTransformPivotPermanent { get; private set; }
    public GizmoSpace TransformSpace { get; private set; }
    public bool IsTransformSpacePermanent { get; private set; }
    public Vector3 CustomWorldPivot { get; private set; }
    /// <summary>
    /// Starts as None, so drags change nothing until a caller switches a channel on.
    /// </summary>
    public Channels TransformChannelFlags { get; private set; }
    public bool CanAffectPosition => TransformChannelFlags.HasFlag(Channels.Position);
    public bool CanAffectRotation => TransformChannelFlags.HasFlag(Channels.Rotation);
    public bool CanAffectScale => TransformChannelFlags.HasFlag(Channels.Scale);

    /// <summary>Keeps the objects' local scale at or above <see cref="MinPositiveScale"/>, so that they cannot be mirrored.</summary>
    public bool ScaleConstraintEnabled { get; set; }
    /// <summary>
    /// Each component is raised to at least 0.00001. The scale drag relies on this, as it divides
    /// by a value that is no smaller than this minimum.
    /// </summary>
    public Vector3 MinPositiveScale { get; set => field = Vector3.Max(value, new(1e-5f)); } = new(1e-5f);

    /// <summary>
    /// Filters anew each time it is enumerated, so objects destroyed or added since the last call
    /// are taken into account.
    /// </summary>
    IEnumerable<SceneObject> LiveTargets => (targetObjects ?? []).Where(item => item.Alive());

    public void MakeTransformSpacePermanent() => IsTransformSpacePermanent = true;
    /// <summary>
    /// Locks only the kind of pivot. The custom pivot points and the pivot object can still be
    /// changed and still move the gizmo.
    /// </summary>
    public void MakeTransformPivotPermanent() => IsTransformPivotPermanent = true;

    public bool ContainsRestrictionsForObject(SceneObject? item) => GetObjectRestrictions(item) != null;
    public ObjectRestrictions? GetObjectRestrictions(SceneObject? item) => item == null ? null : restrictions.GetValueOrDefault(item);
    public void UnregisterObjectRestrictions(SceneObject item) => restrictions.Remove(item);

    /// <summary>Ignored for an object that already has restrictions.</summary>
    public void RegisterObjectRestrictions(SceneObject item, ObjectRestrictions limits) => restrictions.TryAdd(item, limits);

    public void RegisterObjectRestrictions(IEnumerable<SceneObject> objects, ObjectRestrictions limits)
    {
        // All the objects share the one instance, so changing it later changes the limits of all
        // that took it. Objects that were registered before keep their old limits.
        foreach (var item in objects) RegisterObjectRestrictions(item, limits);
    }

    public void SetCanAffectPosition(bool affect) => SetChannel(Channels.Position, affect);
    public void SetCanAffectRotation(bool affect) => SetChannel(Channels.Rotation, affect);
    public void SetCanAffectScale(bool affect) => SetChannel(Channels.Scale, affect);

    public void SetTransformChannelFlags(Channels flags)
    {
        if (!Gizmo.IsDragged) TransformChannelFlags = flags;
    }

    /// <summary>Keeps the sequence itself, so later changes to it are seen.</summary>
    public void SetTargetObjects(IEnumerable<SceneObject>? objects)
    {
        if (Gizmo.IsDragged) return;
        // Leaves pivotObject as it was. Call this before SetTargetPivotObject, which is ignored
        // while the mode is still Single.
        targetObjectMode = TargetObjectMode.Multiple;
        targetObjects = objects;
        RefreshPositionAndRotation();
    }

    public void SetTargetObject(SceneObject item)
    {
        if (Gizmo.IsDragged) return;
        targetObjectMode = TargetObjectMode.Single;
        targetObjects = [item];
        // A single target is its own pivot object, and SetTargetPivotObject cannot change that in
        // this mode.
        pivotObject = item;
        RefreshPositionAndRotation();
    }

    /// <summary>Chooses which of several targets gives the gizmo its pivot and its local axes.</summary>
    public void SetTargetPivotObject(SceneObject? item)
    {
        if (Gizmo.IsDragged || targetObjectMode == TargetObjectMode.Single) return;
        pivotObject = item;
        RefreshPositionAndRotation();
    }

    public void SetTransformPivot(GizmoObjectTransformPivot pivot)
    {
        if (Gizmo.IsDragged || IsTransformPivotPermanent) return;
        TransformPivot = pivot;
        // The pivot has no influence on the axes, so the rotation needs no refresh.
        RefreshPosition();
    }

    public void SetCustomWorldPivot(Vector3 pivot)
    {
        if (Gizmo.IsDragged) return;
        // Stored whatever the current pivot kind is, and used once CustomWorldPivot is chosen.
        CustomWorldPivot = pivot;
        RefreshPosition();
    }

    public void SetObjectCustomLocalPivot(SceneObject? item, Vector3 pivot)
    {
        if (Gizmo.IsDragged || item == null) return;
        // Given in the object's local space, so the point follows the object. PivotOf converts it
        // to world space.
        customLocalPivots[item] = pivot;
        RefreshPosition();
    }

    /// <summary>The object's origin, unless another point was set.</summary>
    public Vector3 GetObjectCustomLocalPivot(SceneObject? item) => item == null ? Vector3.Zero : customLocalPivots.GetValueOrDefault(item);

    public void SetTransformSpace(GizmoSpace space)
    {
        if (Gizmo.IsDragged || IsTransformSpacePermanent) return;
        TransformSpace = space;
        RefreshRotation();
    }

    /// <summary>
    /// Encloses all live targets, including those that settings or listeners keep from being
    /// transformed, so they count towards the group centre too.
    /// </summary>
    public AABB GetTargetObjectGroupWorldAABB() => ObjectBounds.CalcObjectCollectionWorldAABB(LiveTargets, boundsQuery);
    /// <summary>
    /// Runs the whole filter on each call, which includes asking the listeners of the objects.
    /// </summary>
    public int GetNumTransformableParentObjects() => GetTransformableParentObjects().Count;

    /// <summary>The targets that a drag would change. Their children follow them.</summary>
    public List<SceneObject> GetTransformableParentObjects() => WorldObjectEx.FilterParentsOnly(LiveTargets).FindAll(item =>
        item.Get<IRTTransformGizmoListener>()?.OnCanBeTransformed(Gizmo) != false
        && Settings.IsLayerTransformable(item.Layer) && Settings.IsObjectTransformable(item));

    public void RefreshPositionAndRotation()
    {
        RefreshPosition();
        RefreshRotation();
    }

    public void RefreshPosition()
    {
        if (Gizmo.IsDragged || !LiveTargets.Any()) return;
        // If pivotObject is null or destroyed, the kinds that need an object fall back to the
        // group centre. If its own centre is wanted but it has no valid bounds, PivotOf gives null
        // and the gizmo stays where it is.
        if (PivotOf(pivotObject, GetTargetObjectGroupWorldAABB().Center) is { } pivot) Gizmo.Transform.Position3D = pivot;
    }

    public void RefreshRotation()
    {
        if (Gizmo.IsDragged || !LiveTargets.Any()) return;
        // Identity lines the gizmo up with the world axes. It also serves local space when there
        // is no live pivot object.
        Gizmo.Transform.Rotation3D =
            TransformSpace == GizmoSpace.Local && pivotObject.Alive() ? pivotObject.Transform.Rotation : Quaternion.Identity;
    }

    public override void OnAttached()
    {
        // Does nothing if there is no undo system at this moment.
        ZarnUndoRedo.Get?.UndoEnd += OnUndoRedoEnd;
        ZarnUndoRedo.Get?.RedoEnd += OnUndoRedoEnd;
    }

    public override void OnDetached()
    {
        // Mirrors OnAttached. Without it the undo system would go on calling, and holding on to, a
        // detached gizmo.
        ZarnUndoRedo.Get?.UndoEnd -= OnUndoRedoEnd;
        ZarnUndoRedo.Get?.RedoEnd -= OnUndoRedoEnd;
    }

    void OnUndoRedoEnd(IUndoRedoAction action)
    {
        // Undoing or redoing a drag moves the objects without the gizmo, which has to be placed on
        // them again. Other actions are ignored.
        if (action is PostObjectTransformsChangedAction) RefreshPositionAndRotation();
    }

    /// <summary>
    /// Goes through SetTransformChannelFlags so that the drag check applies here too. Switching
    /// Position off when All is set gives 7 &amp; ~1 = 6, which is Rotation and Scale.
    /// </summary>
    void SetChannel(Channels channel, bool on) =>
        SetTransformChannelFlags(on ? TransformChannelFlags | channel : TransformChannelFlags & ~channel);

    /// <summary>Null if the pivot is the centre of an object that has no bounds.</summary>
    Vector3? PivotOf(SceneObject? item, Vector3 groupCenter) => TransformPivot switch
    {
        GizmoObjectTransformPivot.CustomWorldPivot => CustomWorldPivot,
        GizmoObjectTransformPivot.ObjectMeshPivot when item.Alive() => item.Transform.Position,
        GizmoObjectTransformPivot.CustomObjectLocalPivot when item.Alive() => item.Transform.ToWorld(GetObjectCustomLocalPivot(item)),
        GizmoObjectTransformPivot.ObjectCenterPivot when item.Alive() =>
            ObjectBounds.CalcWorldAABB(item, boundsQuery) is { IsValid: true } box ? box.Center : null,
        _ => groupCenter,
    };
}
