using System.Numerics;

namespace Tovix.Content;

/// <summary>The finished body, offset by a thickness. Used for short hair.</summary>
sealed class OffsetSurface(DistanceField body, Vector3 origin, float thickness) : SdfShape
{
    public override float Distance(Vector3 p) => body.Distance(p + origin) - thickness;
}
