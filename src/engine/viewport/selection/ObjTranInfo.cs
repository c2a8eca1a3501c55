using System.Numerics;
using Tovix.Platform;

namespace Tovix3;

/// <summary>One selected thing, and where it stood when the selection last changed.</summary>
public sealed class ObjTranInfo
{
    public readonly ObjType objType;
    public readonly Transform transform;
    /// <summary>The node that it is or belongs to: for a handle or bone, its figure.</summary>
    public readonly ArchiveBase? archiveBase;
    /// <summary>Below the node; empty for the node itself.</summary>
    public readonly string pathName;

    public Vector3 angleWordOrigin, angleOrigin, scaleOrigin, posOrigin;

    public ObjTranInfo(Transform transform, ObjType objType)
    {
        (this.transform, this.objType) = (transform, objType);
        archiveBase = transform.Object.Above<ArchiveBase>();
        pathName = archiveBase == null ? "" : TovixUtils.GetPathNameInParent(transform, archiveBase.Transform);
    }

    public void InitOffset(bool isLocalSpace)
    {
        angleWordOrigin = transform.Euler;
        angleOrigin = isLocalSpace ? transform.LocalEuler : angleWordOrigin;
        (scaleOrigin, posOrigin) = (transform.LocalScale, transform.Position);
    }
}
