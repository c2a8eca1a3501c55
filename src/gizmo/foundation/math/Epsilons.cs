namespace Zarn;

// The tolerances of the ray and containment tests. None is negative, and all are zero by default. For flat shapes:
// - AreaEps is how far outside an edge a point still counts as inside.
// - ExtrudeEps is how far a point may be from the plane, and half the thickness that grazing rays see. Zero turns that test off.
// - WireEps is how far a point may be from the outline.

public record struct BoxEpsilon
{
    /// <summary>Added to the full size, so each side grows by half of it.</summary>
    public Vector3 SizeEps { get; set => field = Vector3.Abs(value); }
    public float WidthEps { readonly get => SizeEps.X; set => SizeEps = SizeEps with { X = value }; }
    public float HeightEps { readonly get => SizeEps.Y; set => SizeEps = SizeEps with { Y = value }; }
    public float DepthEps { readonly get => SizeEps.Z; set => SizeEps = SizeEps with { Z = value }; }
}

public record struct SphereEpsilon
{
    public float RadiusEps { get; set => field = Math.Abs(value); }
}

public record struct CylinderEpsilon
{
    public float RadiusEps { get; set => field = Math.Abs(value); }
    /// <summary>Added at each end.</summary>
    public float VertEps { get; set => field = Math.Abs(value); }
}

public record struct ConeEpsilon
{
    public float HrzEps { get; set => field = Math.Abs(value); }
    public float VertEps { get; set => field = Math.Abs(value); }
}

public record struct PrismEpsilon
{
    public float PtContainEps { get; set => field = Math.Abs(value); }
}

public record struct PyramidEpsilon
{
    public float PtContainEps { get; set => field = Math.Abs(value); }
}

public record struct TorusEpsilon
{
    public float TubeRadiusEps { get; set => field = Math.Abs(value); }
    /// <summary>The radial tolerance of a cylindrical torus.</summary>
    public float CylHrzRadius { get; set => field = Math.Abs(value); }
    /// <summary>The vertical tolerance of a cylindrical torus.</summary>
    public float CylVertRadius { get; set => field = Math.Abs(value); }
}

public record struct SegmentEpsilon
{
    /// <summary>The radius of the capsule that stands for the segment in ray tests.</summary>
    public float RaycastEps { get; set => field = Math.Abs(value); }
    public float PtOnSegmentEps { get; set => field = Math.Abs(value); }
}

public record struct TriangleEpsilon
{
    public float AreaEps { get; set => field = Math.Abs(value); }
    public float ExtrudeEps { get; set => field = Math.Abs(value); }
    public float WireEps { get; set => field = Math.Abs(value); }
}

public record struct QuadEpsilon
{
    /// <summary>Added to the full size, so each side grows by half of it.</summary>
    public Vector2 SizeEps { get; set => field = Vector2.Abs(value); }
    public float WidthEps { readonly get => SizeEps.X; set => SizeEps = SizeEps with { X = value }; }
    public float HeightEps { readonly get => SizeEps.Y; set => SizeEps = SizeEps with { Y = value }; }
    public float ExtrudeEps { get; set => field = Math.Abs(value); }
    public float WireEps { get; set => field = Math.Abs(value); }
}

public record struct PolygonEpsilon
{
    public float AreaEps { get; set => field = Math.Abs(value); }
    public float ExtrudeEps { get; set => field = Math.Abs(value); }
    public float WireEps { get; set => field = Math.Abs(value); }
    public float ThickWireEps { get; set => field = Math.Abs(value); }
}

public record struct CircleEpsilon
{
    public float RadiusEps { get; set => field = Math.Abs(value); }
    public float ExtrudeEps { get; set => field = Math.Abs(value); }
    public float WireEps { get; set => field = Math.Abs(value); }
}

public record struct ArcEpsilon
{
    public float AreaEps { get; set => field = Math.Abs(value); }
    public float ExtrudeEps { get; set => field = Math.Abs(value); }
    public float WireEps { get; set => field = Math.Abs(value); }
}

public static class ExtrudeEpsThreshold
{
    /// <summary>The largest cosine between a ray and a flat shape's normal at which the ray counts as grazing (about 5 degrees).</summary>
    public static float Get => 0.09f;
}
