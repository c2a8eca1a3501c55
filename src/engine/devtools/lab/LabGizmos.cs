using Tovix.Platform;
using Zarn;

namespace Tovix3;

/// <summary>Makes the toolkit's gizmos work in the editor's viewport, where nothing else steps the toolkit's input.</summary>
sealed class LabGizmos : Component, IUpdate, ISettle
{
    // The toolkit is younger than this component, so it is updated after it.
    protected override void Created()
    {
        Toolkit.FindOrCreateApp().Transform.SetParent(Transform);
        Add<Hand>();
    }

    void IUpdate.Update(in Tick frame) => ZarnInputDevice.Get!.Update_SystemCall();

    // Takes the touch away from the viewport, which would orbit the camera with it.
    void ISettle.Settle(in Tick frame)
    {
        if (ZarnGizmosEngine.Get!.DraggedGizmo != null) InputCom.Get.SetCurCtrlLayer(CtrlLayer.UI);
    }
}
