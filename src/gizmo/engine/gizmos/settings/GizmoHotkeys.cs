namespace Zarn;

/// <summary>The keys of a transform gizmo. Each keeps its mode on for as long as it is held.</summary>
public abstract class TransformGizmoHotkeys : Settings
{
    public Hotkeys EnableSnapping { get; } = new("Enable snapping") { LCtrl = true };
}

public class MoveGizmoHotkeys : TransformGizmoHotkeys
{
    public Hotkeys Enable2DMode { get; } = new("Enable 2D mode") { LShift = true };
    public Hotkeys EnableVertexSnapping { get; } = new("Enable vertex snapping") { Key = Key.V, UseStrictModifierCheck = false };
}

public sealed class RotationGizmoHotkeys : TransformGizmoHotkeys;

public sealed class ScaleGizmoHotkeys : TransformGizmoHotkeys
{
    public Hotkeys ChangeMultiAxisMode { get; } = new("Change multi-axis mode") { LShift = true };
}

public sealed class UniversalGizmoHotkeys : MoveGizmoHotkeys;
