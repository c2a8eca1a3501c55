using Tovix.Platform;

namespace Tovix3;

/// <summary>The rig's part in the frame. Switched off while nobody poses the figure, so that it costs nothing.</summary>
sealed class RigSteps : Component, ILateUpdate, ISettle
{
    public IKComponent Rig = null!;

    // Not before the first frame: a component that was never on misses the first one after it is switched on.
    protected override void Started() => Enabled = Rig.NeedsUpdate;

    void ILateUpdate.LateUpdate(in Tick frame) => Rig.ApplyGoals();

    void ISettle.Settle(in Tick frame)
    {
        Rig.AfterSolve();
        Enabled = Rig.NeedsUpdate;
    }
}
