/*
 * Models a cylinder that stands on BaseCenter and rises by Height along its up axis. TopCenter and
 * Center are derived from the base, so setting them shifts the cylinder without resizing it. The
 * ray and point tests take the two cap centers instead of the rotation, since a round body is
 * fixed by its axis.
 */
namespace Zarn;

public sealed class CylinderShape3D : StandingShape3D
{
    public float Radius { get; set => field = Math.Abs(value); } = 1;
    public Vector3 TopCenter { get => Top; set => Top = value; }
    public Vector3 Center { get => Middle; set => Middle = value; }
    public CylinderEpsilon Epsilon { get; set; }
    public float RadiusEps { get => Epsilon.RadiusEps; set => Epsilon = Epsilon with { RadiusEps = value }; }
    public float VertEps { get => Epsilon.VertEps; set => Epsilon = Epsilon with { VertEps = value }; }

    public void AlignCentralAxis(Vector3 axis) => Align(CentralAxis, axis, Look);
    public List<Vector3> GetBottomCapExtentPoints() => CylinderMath.CalcExtentPoints(BaseCenter, Radius, Rotation);
    public List<Vector3> GetTopCapExtentPoints() => CylinderMath.CalcExtentPoints(Top, Radius, Rotation);
    /// <summary>
    /// The box before placement. Its center is at half the height because the model's origin is the
    /// base, not the middle.
    /// </summary>
    public AABB GetModelAABB() => new(ModelUp * Height / 2, new(2 * Radius, Height, 2 * Radius));
    public bool ContainsPoint(Vector3 point) => CylinderMath.ContainsPoint(point, BaseCenter, Top, Radius, Height, Epsilon);
    public override bool Raycast(Ray ray, out float t) => CylinderMath.Raycast(ray, out t, BaseCenter, Top, Radius, Height, Epsilon);
    public override void RenderSolid() => Draw(MeshPool.Get.UnitCylinder, BaseCenter, new(Radius, Height, Radius));

    /// <summary>
    /// The scale is one because the model box already has the real radius and height.
    /// </summary>
    public override AABB GetAABB() => GetModelAABB().Transformed(Maths.Compose(BaseCenter, Rotation, Vector3.One));

    public override void RenderWire()
    {
        DrawRing(BaseCenter, LevelRing, Radius);
        DrawRing(Top, LevelRing, Radius);
        // The cast gives the collection expression a type, which foreach needs.
        foreach (var side in (ReadOnlySpan<Vector3>)[Right, -Look, -Right, Look])
            GLRenderer.DrawLine3D(BaseCenter + side * Radius, Top + side * Radius);
    }
}
