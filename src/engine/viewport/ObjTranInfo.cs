using Tovix.Platform;

namespace Tovix3;

/// <summary>One selected thing.</summary>
public sealed class ObjTranInfo(Transform transform, ObjType objType)
{
    public readonly ObjType objType = objType;
    public readonly Transform transform = transform;
}
