/*
 * Builds move, rotation, scale and universal gizmos and holds the objects that configure them.
 * Each plain factory fills a new behaviour with references to this engine's shared objects, and
 * CreateGizmoWith attaches it to a new gizmo. The object factories start from a plain one and then
 * add an ObjectTransformGizmo to the same gizmo, with its own channel flags and settings. These
 * two steps cannot be swapped, because the second finds the gizmo through the behaviour that the
 * first returns.
 */
namespace Zarn;

// The ready-made gizmos. All gizmos of one kind share the engine's settings, looks and keys for that kind.
public sealed partial class ZarnGizmosEngine
{
    /// <summary>
    /// There is no setter, so each call of CreateMoveGizmo hands out this same object. A value
    /// changed in it is therefore visible through gizmos that already hold it, not just through
    /// later ones. The same goes for the other shared objects below.
    /// </summary>
    public MoveGizmoSettings2D MoveGizmoSettings2D { get; } = new() { IsExpanded = false };
    public MoveGizmoSettings3D MoveGizmoSettings3D { get; } = new() { IsExpanded = false };
    public MoveGizmoLookAndFeel2D MoveGizmoLookAndFeel2D { get; } = new() { IsExpanded = false };
    public MoveGizmoLookAndFeel3D MoveGizmoLookAndFeel3D { get; } = new() { IsExpanded = false };
    public MoveGizmoHotkeys MoveGizmoHotkeys { get; } = new() { IsExpanded = false };
    /// <summary>
    /// Goes to the ObjectTransformGizmo behaviour and not to the MoveGizmo, which is why
    /// CreateMoveGizmo leaves it out.
    /// </summary>
    public ObjectTransformGizmoSettings ObjectMoveGizmoSettings { get; } = new() { IsExpanded = false };

    public RotationGizmoSettings3D RotationGizmoSettings3D { get; } = new() { IsExpanded = false };
    public RotationGizmoLookAndFeel3D RotationGizmoLookAndFeel3D { get; } = new() { IsExpanded = false };
    public RotationGizmoHotkeys RotationGizmoHotkeys { get; } = new() { IsExpanded = false };
    public ObjectTransformGizmoSettings ObjectRotationGizmoSettings { get; } = new() { IsExpanded = false };

    public ScaleGizmoSettings3D ScaleGizmoSettings3D { get; } = new() { IsExpanded = false };
    public ScaleGizmoLookAndFeel3D ScaleGizmoLookAndFeel3D { get; } = new() { IsExpanded = false };
    public ScaleGizmoHotkeys ScaleGizmoHotkeys { get; } = new() { IsExpanded = false };
    public ObjectTransformGizmoSettings ObjectScaleGizmoSettings { get; } = new() { IsExpanded = false };

    public UniversalGizmoSettings2D UniversalGizmoSettings2D { get; } = new() { IsExpanded = false };
    public UniversalGizmoSettings3D UniversalGizmoSettings3D { get; } = new() { IsExpanded = false };
    public UniversalGizmoLookAndFeel2D UniversalGizmoLookAndFeel2D { get; } = new() { IsExpanded = false };
    public UniversalGizmoLookAndFeel3D UniversalGizmoLookAndFeel3D { get; } = new() { IsExpanded = false };
    public UniversalGizmoHotkeys UniversalGizmoHotkeys { get; } = new() { IsExpanded = false };
    public ObjectTransformGizmoSettings ObjectUniversalGizmoSettings { get; } = new() { IsExpanded = false };

    internal UniversalGizmoConfig UniversalGizmoConfig { get; } = new();

    /// <summary>
    /// The tabs per row match the number of tabs, six, so that they fit in one row. Raise the
    /// number along with the list to keep it that way.
    /// </summary>
    internal EditorToolbar MainToolbar { get; } = new(
    [
        new("General", "General gizmo engine settings."),
        new("Scene gizmo", "Scene gizmo specific settings."),
        new("Move gizmo", "Allows you to change move gizmo settings."),
        new("Rotation gizmo", "Allows you to change rotation settings."),
        new("Scale gizmo", "Allows you to change scale gizmo settings."),
        new("Universal gizmo", "Allows you to change universal gizmo settings."),
    ], numTabsPerRow: 6, activeTabColor: new(0, 1, 0, 1));

    /// <summary>
    /// The initializer runs before CreateGizmoWith is entered, so the shared objects are already in
    /// place when the behaviour is attached.
    /// </summary>
    public MoveGizmo CreateMoveGizmo() => CreateGizmoWith(new MoveGizmo
    {
        SharedSettings2D = MoveGizmoSettings2D,
        SharedSettings3D = MoveGizmoSettings3D,
        SharedLookAndFeel2D = MoveGizmoLookAndFeel2D,
        SharedLookAndFeel3D = MoveGizmoLookAndFeel3D,
        SharedHotkeys = MoveGizmoHotkeys,
    });

    /// <summary>
    /// Unlike the move and universal gizmos, this one is given no 2D settings or looks.
    /// </summary>
    public RotationGizmo CreateRotationGizmo() => CreateGizmoWith(new RotationGizmo
    {
        SharedSettings3D = RotationGizmoSettings3D,
        SharedLookAndFeel3D = RotationGizmoLookAndFeel3D,
        SharedHotkeys = RotationGizmoHotkeys,
    });

    public ScaleGizmo CreateScaleGizmo() => CreateGizmoWith(new ScaleGizmo
    {
        SharedSettings3D = ScaleGizmoSettings3D,
        SharedLookAndFeel3D = ScaleGizmoLookAndFeel3D,
        SharedHotkeys = ScaleGizmoHotkeys,
    });

    public UniversalGizmo CreateUniversalGizmo() => CreateGizmoWith(new UniversalGizmo
    {
        SharedSettings2D = UniversalGizmoSettings2D,
        SharedSettings3D = UniversalGizmoSettings3D,
        SharedLookAndFeel2D = UniversalGizmoLookAndFeel2D,
        SharedLookAndFeel3D = UniversalGizmoLookAndFeel3D,
        SharedHotkeys = UniversalGizmoHotkeys,
    });

    /// <summary>
    /// Returns the ObjectTransformGizmo, not the MoveGizmo that sits on the same gizmo.
    /// </summary>
    public ObjectTransformGizmo CreateObjectMoveGizmo() =>
        AddObjectBehaviour(CreateMoveGizmo(), ObjectTransformGizmo.Channels.Position, ObjectMoveGizmoSettings);

    public ObjectTransformGizmo CreateObjectRotationGizmo() =>
        AddObjectBehaviour(CreateRotationGizmo(), ObjectTransformGizmo.Channels.Rotation, ObjectRotationGizmoSettings);

    public ObjectTransformGizmo CreateObjectUniversalGizmo() =>
        AddObjectBehaviour(CreateUniversalGizmo(), ObjectTransformGizmo.Channels.All, ObjectUniversalGizmoSettings);

    /// <summary>Its space is local for good, because an object can only be scaled along its own axes.</summary>
    public ObjectTransformGizmo CreateObjectScaleGizmo()
    {
        var behaviour = AddObjectBehaviour(CreateScaleGizmo(), ObjectTransformGizmo.Channels.Scale, ObjectScaleGizmoSettings);
        // Comes before the space is made permanent, so that the space which gets fixed is the
        // local one.
        behaviour.SetTransformSpace(GizmoSpace.Local);
        behaviour.MakeTransformSpacePermanent();
        return behaviour;
    }

    /// <summary>
    /// Returns the behaviour instead of the gizmo, because the object factories pass it on to
    /// AddObjectBehaviour, which gets from it to the gizmo.
    /// </summary>
    T CreateGizmoWith<T>(T behaviour) where T : GizmoBehaviour
    {
        CreateGizmo().AddBehaviour(behaviour);
        return behaviour;
    }

    static ObjectTransformGizmo AddObjectBehaviour(
        GizmoBehaviour transformGizmo, ObjectTransformGizmo.Channels channels, ObjectTransformGizmoSettings settings)
    {
        // The behaviour passed in must already be attached to a gizmo. The object factories ensure
        // this by passing the result of a plain factory, where CreateGizmoWith has attached it.
        var behaviour = transformGizmo.Gizmo.AddBehaviour<ObjectTransformGizmo>();
        behaviour.SetTransformChannelFlags(channels);
        behaviour.SharedSettings = settings;
        return behaviour;
    }
}
