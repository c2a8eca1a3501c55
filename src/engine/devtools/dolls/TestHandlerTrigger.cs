using System.Numerics;
using Tovix.Platform;
using VuVOD;

namespace Tovix3.Dolls;

public enum HandlerTriggerType { LeftHand, LeftElbow, LeftShoudler }

/// <summary>The handle of an effector. A doll's own handles sit on its bones, and the visible ones are bound to those.</summary>
public sealed class TestHandlerTrigger : Component
{
    (Vector3 Position, Quaternion Rotation)? synchronizedPose;

    [Template] public HandlerTriggerType htType { get; set; }
    [Template] public End effector { get; set; }

    /// <summary>The doll's own handle that this one is bound to.</summary>
    public SceneObject? handler { get; private set; }
    public TestAnimationController? ctrl { get; private set; }

    public void Bind(SceneObject target, TestAnimationController ctrl)
    {
        Log.Info("Bind : " + target.Name);
        handler = target;
        this.ctrl = ctrl;
    }

    /// <summary>Puts the gizmo on this handle.</summary>
    public void Active() => Ring.Get.GetSingleton<TestHandlerCom>()?.SetTarget(Transform);

    /// <summary>Shows or hides the handle rig together with the doll's own handle.</summary>
    public void ShowRig(bool isOn)
    {
        Log.Info($"{htType} : {isOn}");
        DebugBoard.GetHandleRig()?.Active = isOn;
        handler?.Active = isOn;
        if (isOn && effector == End.LeftShoulder) ctrl?.EnableAnimation(false);
    }

    /// <summary>If a gizmo has moved the handle since the last call, poses the doll. Otherwise the handle follows the doll.</summary>
    internal void Synchronize()
    {
        if (!handler.Alive() || ctrl?.ik is not { } solver) return;
        if (synchronizedPose != null && synchronizedPose != (Transform.Position, Transform.Rotation)) PoseDoll(solver);
        else if (Zarn.ZarnGizmosEngine.Get?.DraggedGizmo == null)
        {
            Transform.Position = handler.Transform.Position;
            Transform.Rotation = handler.Transform.Rotation;
        }
        synchronizedPose = (Transform.Position, Transform.Rotation);
        // A goal that outlasted its pose would pull the doll back as soon as the solver runs again.
        if (!solver.Enabled) solver[effector].PositionWeight = 0;
    }

    void PoseDoll(BodySolver solver)
    {
        ctrl!.SetIKMode(effector);
        if (effector is End.LeftShoulder or End.RightShoulder) handler!.Transform.Parent!.Rotation = Transform.Rotation;
        else
        {
            solver[effector].PositionWeight = 1;
            solver[effector].SetGoal(Transform.Position, Transform.Rotation);
        }
    }
}
