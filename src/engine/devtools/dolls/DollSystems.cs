using Tovix.Platform;
using VuVOD;
using VuVOD.Test;

namespace Tovix3.Dolls;

/// <summary>Puts the gizmo on the handle that was clicked last.</summary>
public sealed class TestDollHandler : SystemBase, ISystemOnUpdate
{
    public void OnUpdate() => Ring.Get.Execute<TestHitTag, TestHandlerTrigger>(static (_, handle) => handle.Active());
}

/// <summary>Starts with the IK handles, and logs the objects under each tap up to the first pose effector.</summary>
public sealed class TestSystemTouchInput : SystemBase, ISystemOnUpdate
{
    public TestSystemTouchInput() => Ring.Get.GetSingleton<TestHandlerCom>()?.SetTrigger(true);

    // The mouse acts as a finger too.
    public void OnUpdate()
    {
        if (Input.Touches is not [{ Phase: TouchPhase.Ended } touch, ..]) return;
        foreach (var hit in Physics.RayAll(LayerCom.Get.mainCamera.RayAt(touch.Position)))
        {
            var parent = hit.Object.Transform.Parent?.Object;
            if (parent != null) Log.Info(parent.Name);
            if (parent?.Get<PoseEffector>() != null) return;
            Log.Info("Cant Find PoseEffector");
        }
    }
}
