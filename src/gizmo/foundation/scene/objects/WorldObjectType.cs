/*
 * Names the kinds of scene objects as single bits and offers tests and edits for masks made of
 * them. The helper derives its list, count and full mask from the enum, so a new kind with a free
 * bit is picked up there by itself.
 */
namespace Zarn;

/// <summary>The kind of a scene object. An object has exactly one, the first that applies; several are combined into masks.</summary>
[Flags]
public enum WorldObjectType
{
    Mesh = 1,
    Terrain = 2,
    Sprite = 4,
    Camera = 8,
    Light = 16,
    ParticleSystem = 32,
    Empty = 64,
}

public static class WorldObjectTypeHelper
{
    public static WorldObjectType[] AllObjectTypes => Enum.GetValues<WorldObjectType>();
    public static int NumTypes { get; } = AllObjectTypes.Length;
    public static WorldObjectType AllCombined { get; } = AllObjectTypes.Aggregate((all, type) => all | type);

    /// <summary>
    /// Compares the whole value, so it expects a single kind; cameras, lights and empties count as
    /// 3D.
    /// </summary>
    public static bool Is3DObjectType(WorldObjectType type) => type != WorldObjectType.Sprite;
    public static bool Is2DObjectType(WorldObjectType type) => type == WorldObjectType.Sprite;
    public static bool HasVolume(WorldObjectType type) => type is WorldObjectType.Mesh or WorldObjectType.Terrain or WorldObjectType.Sprite;

    public static bool IsTypeBitSet(int mask, WorldObjectType type) => (mask & (int)type) != 0;
    public static int SetTypeBit(int mask, WorldObjectType type) => mask | (int)type;
    /// <summary>
    /// Clearing Sprite (4) in the mask 5 leaves 1, which is Mesh.
    /// </summary>
    public static int ClearTypeBit(int mask, WorldObjectType type) => mask & ~(int)type;
}
