using Tovix.Platform;

namespace Tovix3.Dolls;

/// <summary>The visible handles, which all dolls share. Each handle is a child with a <see cref="TestHandlerTrigger"/>.</summary>
public sealed class DebugHumanIK : Component, ILateUpdate
{
    // Includes the hidden ones: all handles are hidden while a gizmo moves one of them.
    List<TestHandlerTrigger> Handles => field ??= Object.AllBelow<TestHandlerTrigger>(hidden: true);

    /// <summary>Binds each handle to the doll's own handle for the same effector.</summary>
    public void Forcues(Transform trans)
    {
        var ctrl = trans.Get<TestAnimationController>()!;
        foreach (var own in ctrl.handlers)
            foreach (var handle in Handles)
                if (handle.effector == own.effector) handle.Bind(own.Object, ctrl);
    }

    void ILateUpdate.LateUpdate(in Tick frame)
    {
        foreach (var handle in Handles) handle.Synchronize();
    }
}
