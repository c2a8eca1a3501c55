using Tovix.Platform;

namespace Tovix3;

/// <summary>Runs the rig's per-frame work. It is disabled while the figure is not being posed, so idle figures cost nothing.</summary>
sealed class RigSteps : Component, ILateUpdate, ISettle
{
    public IKComponent Rig = null!;

    // Not disabled any earlier, because a component that has never started misses the first frame after it is enabled.
    protected override void Started() => Enabled = Rig.NeedsUpdate;

    void ILateUpdate.LateUpdate(in Tick frame) => Rig.ApplyGoals();

    void ISettle.Settle(in Tick frame)
    {
        Rig.AfterSolve();
        Enabled = Rig.NeedsUpdate;
    }
}
