using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>A selected item, with its transform as it was when the selection last changed.</summary>
public sealed class ObjTranInfo
{
    public readonly ObjType objType;
    public readonly Transform transform;
    /// <summary>The item's node. For an IK handle or a bone this is the figure.</summary>
    public readonly ArchiveBase? archiveBase;
    /// <summary>The path from the node to the transform. Empty for the node itself.</summary>
    public readonly string pathName;

    /// <inheritdoc cref="ArchiveBase.IsLocked"/>
    public bool IsLocked => archiveBase is { IsLocked: true };

    public Vector3 angleWordOrigin;
    public Vector3 angleOrigin;
    public Vector3 scaleOrigin;
    public Vector3 posOrigin;

    public ObjTranInfo(Transform transform, ObjType objType)
    {
        this.transform = transform;
        this.objType = objType;
        archiveBase = transform.Object.Above<ArchiveBase>();
        pathName = archiveBase == null ? "" : TovixUtils.GetPathNameInParent(transform, archiveBase.Transform);
    }

    public void InitOffset(bool isLocalSpace)
    {
        angleWordOrigin = transform.Euler;
        angleOrigin = isLocalSpace ? transform.LocalEuler : angleWordOrigin;
        scaleOrigin = transform.LocalScale;
        posOrigin = transform.Position;
    }
}
