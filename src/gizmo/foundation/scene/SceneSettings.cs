namespace Zarn;

/// <summary>Who answers scene queries: the platform's colliders, or the toolkit's own tree.</summary>
public enum ScenePhysicsMode { StageColliders = 1, Zarn = 2 }

/// <summary>Whether rays are tested against an object's exact geometry or its oriented bounding box.</summary>
public enum SceneRaycastPrecision { BestFit, Box }

public sealed class SceneSettings : Settings
{
    public ScenePhysicsMode PhysicsMode { get; init; } = ScenePhysicsMode.Zarn;
}

public sealed class ZarnCustomObjectInteractionSettings : Settings
{
    public Vector3 NoVolumeObjectSize { get; init => field = Vector3.Max(value, Vector3.Zero); } = new(0.5f);
}
