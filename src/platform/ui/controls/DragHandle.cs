using System.Numerics;

namespace Tovix.Platform;

/// <summary>Moves its target with the pointer.</summary>
public sealed class DragHandle : Control, IPointerDown, IDrag, IDragEnd
{
    Vector3 start;

    /// <summary>Raised on each movement with the distance moved, in pixels.</summary>
    public event Action<Vector2>? Moved;

    /// <summary>Raised when the target is let go.</summary>
    public event Action? Dropped;

    [Template] public RectNode? Target { get; set; }

    /// <summary>None: a handle often covers a whole window or picture, and a highlight would change its colours.</summary>
    public override Image? Face => null;

    public override void DropListeners()
    {
        Moved = null;
        Dropped = null;
    }

    void IPointerDown.PointerDown(PointerEvent e)
    {
        e.DragAtOnce();
        start = Target.Alive() ? Target.Position : default;
    }

    void IDrag.Drag(PointerEvent e)
    {
        if (!Interactable || !Target.Alive()) return;
        var before = Target.Position;
        Target.Position = start + new Vector3(e.Position - e.PressPosition, 0);
        var step = Target.Position - before;
        if (step != Vector3.Zero) Guard.Raise(Moved, new Vector2(step.X, step.Y));
    }

    void IDragEnd.DragEnd(PointerEvent e) => Guard.Raise(Dropped);
}
