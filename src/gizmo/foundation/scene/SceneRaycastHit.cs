namespace Zarn;

/// <summary>The nearest object and the grid along one ray. Either can be the nearer one.</summary>
public sealed record SceneRaycastHit(WorldObjectRayHit? ObjectHit, XZGridRayHit? GridHit)
{
    public bool WasAnObjectHit => ObjectHit != null;
    public bool WasGridHit => GridHit != null;
    public bool WasAnythingHit => WasAnObjectHit || WasGridHit;
}
