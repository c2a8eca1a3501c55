/*
 * Presents an equilateral triangle in screen pixels on top of an EqTriangle3D, which holds its
 * centroid, side length, rotation and tolerance. Points are lifted to Vector3 on the way in and
 * flattened on the way out. Drawing and bounds come from the base class, which reads Corners.
 */
namespace Zarn;

/// <inheritdoc cref="EqTriangle3D"/>
public sealed class EqTriangle2D : TriangleShape2D
{
    readonly EqTriangle3D lifted = new();

    public static Vector2 ModelCentroid => Vector2.Zero;

    public Vector2 Centroid { get => lifted.Centroid.AsVector2(); set => lifted.Centroid = value.ToVector3(); }
    public float SideLength { get => lifted.SideLength; set => lifted.SideLength = value; }
    public float Altitude => lifted.Altitude;
    public float CentroidAltitude => lifted.CentroidAltitude;
    public TriangleEpsilon Epsilon { get => lifted.Epsilon; set => lifted.Epsilon = value; }
    public float AreaEps { get => lifted.AreaEps; set => lifted.AreaEps = value; }

    public override float RotationDegrees
    {
        set
        {
            // The base value goes first, because Rotation is computed from it; without the second
            // step the corners would keep the old angle.
            base.RotationDegrees = value;
            lifted.Rotation = Rotation;
        }
    }

    protected override (Vector2, Vector2, Vector2) Corners =>
        (GetPoint(EqTrianglePoint.Left), GetPoint(EqTrianglePoint.Top), GetPoint(EqTrianglePoint.Right));

    public Vector2 GetPoint(EqTrianglePoint point) => lifted.GetPoint(point).AsVector2();
    public void SetPoint(EqTrianglePoint point, Vector2 pointValue) => lifted.SetPoint(point, pointValue.ToVector3());
    public Vector2 GetEdge(EqTriangleEdge edge) => lifted.GetEdge(edge).AsVector2();
    public Vector2 GetEdgeMidPoint(EqTriangleEdge edge) => lifted.GetEdgeMidPoint(edge).AsVector2();
    public override bool ContainsPoint(Vector2 point) => Contains(point, Epsilon);
}
