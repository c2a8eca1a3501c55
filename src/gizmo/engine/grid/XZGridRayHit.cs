/*
 * Records a ray's hit on a grid cell, computing point and plane at construction so that later grid
 * moves leave them unchanged.
 */
namespace Zarn;

public sealed class XZGridRayHit(Ray ray, XZGridCell hitCell, float hitEnter)
{
    public XZGridCell HitCell => hitCell;
    /// <summary>The distance along the ray.</summary>
    public float HitEnter => hitEnter;
    public Vector3 HitPoint { get; } = ray.At(hitEnter);
    public Plane HitPlane { get; } = hitCell.ParentGrid.WorldPlane;
    public Vector3 HitNormal => HitPlane.Normal;
}
