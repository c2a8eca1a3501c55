/*
 * Models a sphere in world space by its center and radius. Rotation plays no part in the ray test,
 * the point test, the bounds or the solid mesh; it only turns the axes and the wire frame. The
 * wire frame is made of circles with WireRadius, so RadiusAdd changes what is drawn but not what
 * is hit.
 */
namespace Zarn;

public sealed class SphereShape3D : PlacedShape3D
{
    public enum WireRenderMode { Basic, Detailed }

    public sealed class WireRenderDescriptor
    {
        public WireRenderMode WireMode { get; set; }
        public int NumDetailAxialRings { get; set => field = Math.Max(value, 2); } = 20;
        public int NumDetailSliceRings { get; set => field = Math.Max(value, 0); } = 20;
        /// <summary>Lifts the wire frame off the surface.</summary>
        public float RadiusAdd { get; set; }
    }

    public static Vector3 ModelCenter => Vector3.Zero;

    public Vector3 Center { get; set; }
    public float Radius { get; set => field = Math.Abs(value); } = 1;
    public float WireRadius => Radius + WireRenderDesc.RadiusAdd;
    public Vector3 CentralAxis => Up;
    public WireRenderDescriptor WireRenderDesc { get; } = new();
    public SphereEpsilon Epsilon { get; set; }
    public float RadiusEps { get => Epsilon.RadiusEps; set => Epsilon = Epsilon with { RadiusEps = value }; }

    public bool ContainsPoint(Vector3 point) => SphereMath.ContainsPoint(point, Center, Radius, Epsilon);
    public override bool Raycast(Ray ray, out float t) => SphereMath.Raycast(ray, out t, Center, Radius, Epsilon);
    public override AABB GetAABB() => new(Center, new(2 * Radius));
    public override void RenderSolid() => Immediate.Draw(MeshPool.Get.UnitSphere, Maths.Compose(Center, Quaternion.Identity, new(Radius)));

    public override void RenderWire()
    {
        if (WireRenderDesc.WireMode == WireRenderMode.Basic)
        {
            DrawMeridian(0);
            DrawRing(Center, LevelRing, WireRadius);
            DrawMeridian(-90);
            return;
        }
        var slices = WireRenderDesc.NumDetailSliceRings;
        // The divisor is at least 1, because a single slice would otherwise give 0 / 0, an angle
        // of NaN.
        for (var i = 0; i < slices; i++) DrawMeridian(360f * i / Math.Max(slices - 1, 1));
        for (var i = 0; i < WireRenderDesc.NumDetailAxialRings; i++)
        {
            // Goes from 1 at the upper pole down towards -1, which it doesn't reach. The ring's
            // radius follows from Pythagoras: with 5 rings the second has height 0.6 and radius
            // 0.8, both times WireRadius.
            var height = 1 - 2f * i / WireRenderDesc.NumDetailAxialRings;
            DrawRing(Center + Up * height * WireRadius, LevelRing, MathF.Sqrt(1 - height * height) * WireRadius);
        }
    }

    /// <summary>
    /// Turns the ring about the sphere's own up axis, so it passes through both poles at any angle.
    /// </summary>
    void DrawMeridian(float degrees) => DrawRing(Center, Rotation * Maths.AngleAxis(degrees, Vector3.UnitY), WireRadius);
}
