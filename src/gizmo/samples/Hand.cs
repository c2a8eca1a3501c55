namespace Zarn;

/// <summary>
/// Lets the pointer hover, pick and drag gizmos. The toolkit leaves that out, because in the editor the pointer belongs to the viewport.
/// </summary>
public sealed class Hand : Component, ILateUpdate
{
    static ZarnGizmosEngine Engine => ZarnGizmosEngine.Get!;
    static IInputDevice Device => ZarnInputDevice.Get!.Device;

    protected override void Started()
    {
        Engine.FillHoverData = FindHoveredHandles;
        ZarnUndoRedo.Get!.CanUndoRedo += ZarnApp.Get!.OnCanUndoRedo;
    }

    void ILateUpdate.LateUpdate(in Frame frame)
    {
        const int Button = Gizmo.InputDeviceDragButtonIndex;
        if (Device.WasButtonPressedInCurrentFrame(Button)) Engine.HoveredGizmo?.Press();
        else if (Device.WasMoved()) Engine.DraggedGizmo?.Move();
        if (!Device.IsButtonPressed(Button)) Engine.DraggedGizmo?.Release();
    }

    static void FindHoveredHandles(List<GizmoHandleHoverData> found)
    {
        for (var i = 0; i < Engine.Gizmos.Count; i++)
            if (Engine.Gizmos[i] is { IsEnabled: true } gizmo && Engine.GetGizmoHandleHoverData(gizmo) is { } data) found.Add(data);
        Engine.SortHandleHoverDataCollection(found, Device.GetPositionYAxisUp());
    }
}
