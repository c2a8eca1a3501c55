using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Builds the avatar's rig in its first frame.</summary>
public sealed class ModelAnimator : Component
{
    protected override void Started() => Get<RigAnimator>()!.SetupRigging();
}
