/*
 * Models a line segment by its start, a unit direction and a length. Moving StartPoint therefore
 * carries the end along, while setting EndPoint keeps the start. It has no rotation, and its solid
 * and wire forms are the same line.
 */
namespace Zarn;

/// <summary>A line segment. Its end follows the start, the direction and the length; setting the end changes the latter two.</summary>
public sealed class SegmentShape3D : Shape3D
{
    public Vector3 StartPoint { get; set; }
    public Vector3 Direction { get; set => field = Maths.Normal(value); } = Vector3.UnitX;
    public float Length { get; set => field = Math.Abs(value); } = 1;
    public SegmentEpsilon Epsilon { get; set; }
    public float RaycastEps { get => Epsilon.RaycastEps; set => Epsilon = Epsilon with { RaycastEps = value }; }
    public float PtOnSegmentEps { get => Epsilon.PtOnSegmentEps; set => Epsilon = Epsilon with { PtOnSegmentEps = value }; }

    public Vector3 EndPoint
    {
        get => StartPoint + Direction * Length;
        set
        {
            Direction = value - StartPoint;
            Length = Vector3.Distance(value, StartPoint);
        }
    }

    /// <summary>
    /// The direction needn't have unit length, and a negative offset reverses it: (2, 0, 0) with -3
    /// gives a Direction of (-1, 0, 0) and a Length of 6.
    /// </summary>
    public void SetEndPtFromStart(Vector3 dirDromStart, float offset) => EndPoint = StartPoint + dirDromStart * offset;

    public override bool Raycast(Ray ray, out float t) => SegmentMath.Raycast(ray, out t, StartPoint, EndPoint, Epsilon);
    public override AABB GetAABB() => new([StartPoint, EndPoint]);
    public override void RenderSolid() => RenderWire();
    public override void RenderWire() => GLRenderer.DrawLine3D(StartPoint, EndPoint);
}
