/*
 * Represents a line between two screen points, with the state held in a SegmentShape3D. Points and
 * directions are lifted to Vector3 when set and flattened when read, so the rules that tie
 * Direction and Length to the end points are those of that object. Hit tests use the 2D segment
 * maths with the same Epsilon.
 */
namespace Zarn;

/// <inheritdoc cref="SegmentShape3D"/>
public sealed class SegmentShape2D : Shape2D
{
    readonly SegmentShape3D lifted = new();

    public Vector2 StartPoint { get => lifted.StartPoint.AsVector2(); set => lifted.StartPoint = value.ToVector3(); }
    public Vector2 EndPoint { get => lifted.EndPoint.AsVector2(); set => lifted.EndPoint = value.ToVector3(); }
    public Vector2 Direction { get => lifted.Direction.AsVector2(); set => lifted.Direction = value.ToVector3(); }
    public float Length { get => lifted.Length; set => lifted.Length = value; }
    public SegmentEpsilon Epsilon { get => lifted.Epsilon; set => lifted.Epsilon = value; }
    public float RaycastEps { get => lifted.RaycastEps; set => lifted.RaycastEps = value; }
    public float PtOnSegmentEps { get => lifted.PtOnSegmentEps; set => lifted.PtOnSegmentEps = value; }

    public void SetEndPtFromStart(Vector2 direction, float offset) => lifted.SetEndPtFromStart(direction.ToVector3(), offset);

    public override bool ContainsPoint(Vector2 point) => SegmentMath.Is2DPointOnSegment(point, StartPoint, EndPoint, Epsilon);
    public override Rect GetEncapsulatingRect() => Rect.Between(StartPoint, EndPoint);
    /// <summary>
    /// A segment has no area, so both render calls draw the same line.
    /// </summary>
    public override void RenderArea(Camera camera) => RenderBorder(camera);
    public override void RenderBorder(Camera camera) => GLRenderer.DrawLine2D(StartPoint, EndPoint, camera);
}
