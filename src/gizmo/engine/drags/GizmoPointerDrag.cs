/*
 * Runs a drag on an input session that the subclass creates, and passes begin, update and end on
 * to it.
 */
namespace Zarn;

/// <summary>A drag that follows the motion of the pointer, freely or in snap steps.</summary>
public abstract class GizmoPointerDrag(GizmoDragChannel channel) : GizmoDragSession(channel)
{
    public bool IsSnapEnabled { get; set; }
    /// <summary>
    /// The floor of 1e-4 keeps zero or negative values from stopping or reversing free motion.
    /// </summary>
    public float Sensitivity { get; set => field = Math.Max(value, 1e-4f); } = 1;
    public override bool IsActive => Input is { IsActive: true };

    protected InputDeviceDragSession? Input { get; private set; }

    public bool CanSnap() => IsSnapEnabled;

    protected abstract InputDeviceDragSession CreateInputSession();

    protected override bool DoBeginSession()
    {
        // A new session for each drag picks up the subclass's current state, such as its plane.
        Input = CreateInputSession();
        return Input.Begin();
    }

    protected override bool DoUpdateSession() => Input!.Update();
    protected override void DoEndSession() => Input!.End();
}
