namespace Zarn;

/// <summary>Tracks a point that the pointer drags.</summary>
public abstract class InputDeviceDragSession
{
    public bool IsActive { get; private set; }
    public Vector3 DragPoint { get; private set; }
    public Vector3 DragDelta { get; private set; }
    public Vector3 AccumDrag { get; private set; }

    public bool Begin()
    {
        if (IsActive || FindDragPoint() is not { } point) return false;
        DragPoint = point;
        return IsActive = true;
    }

    /// <summary>Without a new point it keeps the previous one and returns false.</summary>
    public bool Update()
    {
        DragDelta = Vector3.Zero;
        if (!IsActive || FindDragPoint() is not { } point) return false;
        DragDelta = point - DragPoint;
        AccumDrag += DragDelta;
        DragPoint = point;
        return true;
    }

    public void End()
    {
        IsActive = false;
        DragPoint = DragDelta = AccumDrag = Vector3.Zero;
    }

    protected abstract Vector3? FindDragPoint();
}
