/*
 * Models a ring with a round tube, placed by its center and rotation, with CoreRadius reaching to
 * the middle of the tube. TorusMath does the ray test and the extent points. The wire frame is
 * drawn from two independent sets of circles, across the tube and along it, which WireFlags turns
 * on and off.
 */
namespace Zarn;

/// <summary>A ring with a round tube, about its up axis.</summary>
public sealed class TorusShape3D : PlacedShape3D
{
    [Flags]
    public enum WireRenderFlags { None = 0, TubeSlices = 1, AxialSlices = 2, All = 3 }

    public sealed class WireRenderDescriptor
    {
        public WireRenderFlags WireFlags { get; set; } = WireRenderFlags.AxialSlices;
        /// <summary>The cross-sections of the tube.</summary>
        public int NumTubeSlices { get; set => field = Math.Max(value, 0); } = 30;
        /// <summary>The circles that run along the tube.</summary>
        public int NumAxialSlices { get; set => field = Math.Max(value, 2); } = 30;
    }

    public static Vector3 ModelCenter => Vector3.Zero;

    public Vector3 Center { get; set; }
    public float CoreRadius { get; set => field = Math.Abs(value); } = 1;
    public float TubeRadius { get; set => field = Math.Abs(value); } = 1;
    public WireRenderDescriptor WireRenderDesc { get; } = new();
    public TorusEpsilon Epsilon { get; set; }
    public float TubeRadiusEps { get => Epsilon.TubeRadiusEps; set => Epsilon = Epsilon with { TubeRadiusEps = value }; }

    public List<Vector3> GetHrzExtents() => TorusMath.Calc3DHrzExtentPoints(Center, CoreRadius, TubeRadius, Rotation);
    public override bool Raycast(Ray ray, out float t) => TorusMath.Raycast(ray, out t, Center, CoreRadius, TubeRadius, Rotation, Epsilon);
    /// <summary>
    /// A cube that doesn't depend on the rotation, so turning the torus leaves its bounds as they
    /// are.
    /// </summary>
    public override AABB GetAABB() => new(Center, new(2 * TorusMath.CalcSphereRadius(CoreRadius, TubeRadius)));

    /// <summary>Draws the unit torus. No matrix can give it both radii, so the caller's material has to.</summary>
    public override void RenderSolid() => Draw(MeshPool.Get.UnitTorus, Center, Vector3.One);

    public override void RenderWire()
    {
        var wire = WireRenderDesc;
        for (var i = 0; wire.WireFlags.HasFlag(WireRenderFlags.TubeSlices) && i < wire.NumTubeSlices; i++)
        {
            // The turn is about the torus's own up axis. The slice's right axis then points to the
            // middle of the tube, and its XY plane cuts straight across the tube.
            var slice = Rotation * Maths.AngleAxis(-360f * i / wire.NumTubeSlices, Vector3.UnitY);
            DrawRing(Center + slice.Right * CoreRadius, slice, TubeRadius);
        }
        for (var i = 0; wire.WireFlags.HasFlag(WireRenderFlags.AxialSlices) && i < wire.NumAxialSlices; i++)
        {
            // Goes once around the tube's cross-section, from the top. With 4 slices, a CoreRadius
            // of 5 and a TubeRadius of 1, the circles have radius 5 at the top, 4 on the inside, 5
            // at the bottom and 6 on the outside.
            var (sin, cos) = float.SinCosPi(2f * i / wire.NumAxialSlices);
            DrawRing(Center + Up * cos * TubeRadius, LevelRing, CoreRadius - sin * TubeRadius);
        }
    }
}
