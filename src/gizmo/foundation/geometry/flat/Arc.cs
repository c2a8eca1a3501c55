namespace Zarn;

/// <summary>A pie slice of any sweep. <see cref="ArcMath"/> and the arc shapes are built on it.</summary>
readonly record struct Arc(Vector3 Origin, Vector3 Start, Vector3 Normal, float Degrees)
{
    public Vector3 Normal { get; } = Normal.Normalized();
    public float Degrees { get; init; } = Math.Abs(Degrees) == 360 ? Degrees : Degrees % 360;   // a full ring, and not an empty one
    public Vector3 End => Origin + RadiusAt(Degrees);

    /// <summary>The short way to the same end point.</summary>
    internal Arc Short => IsLarge ? this with { Degrees = Degrees - float.CopySign(360, Degrees) } : this;

    bool IsLarge => Math.Abs(Degrees) > 180;
    float Radius => Vector3.Distance(Origin, Start);

    public bool Contains(Vector3 point, bool checkOnPlane, ArcEpsilon epsilon) =>
        Vector3.Distance(point, Origin) <= Radius + epsilon.AreaEps
        && !(checkOnPlane && Flat.IsOffPlane(point, Origin, Normal, epsilon.ExtrudeEps))
        && (Sweeps(point) || (epsilon.AreaEps > 0 && IsNearEnds(point, epsilon.AreaEps)));

    /// <summary>The outline is the curve and the two radii at its ends.</summary>
    public bool IsOnWire(Vector3 point, bool checkOnPlane, ArcEpsilon epsilon) =>
        !(checkOnPlane && Flat.IsOffPlane(point, Origin, Normal, epsilon.ExtrudeEps))
        && ((Sweeps(point) && Flat.IsOnRing(point, Origin, Radius, epsilon.WireEps)) || IsNearEnds(point, epsilon.WireEps));

    public bool Raycast(Ray ray, out float t, ArcEpsilon epsilon) =>
        (Flat.Meets(ray, Origin, Normal, out t) && Contains(ray.At(t), false, epsilon)) || Grazes(ray, out t, epsilon);

    public bool RaycastWire(Ray ray, out float t, ArcEpsilon epsilon) =>
        (Flat.Meets(ray, Origin, Normal, out t) && IsOnWire(ray.At(t), false, epsilon)) || Grazes(ray, out t, epsilon);

    /// <summary>The box that stands in for the slice seen edge-on. Its look axis lies along the slice's line of symmetry.</summary>
    public OBB GetBox(ArcEpsilon epsilon)
    {
        var middle = RadiusAt(Degrees / 2);
        var toFarEnd = IsLarge ? (Start + End) / 2 - Origin : Vector3.Zero;
        var size = new Vector3(IsLarge ? 2 * Radius : Vector3.Distance(Start, End), 0, Vector3.Distance(middle, toFarEnd));
        var margin = new Vector3(epsilon.AreaEps, epsilon.ExtrudeEps, epsilon.AreaEps) * 2;
        return new(Origin + (middle + toFarEnd) / 2, size + margin, Maths.Look(IsLarge ? -middle : middle, Normal));
    }

    Vector3 RadiusAt(float degrees) => Vector3.Transform(Start - Origin, Maths.AngleAxis(degrees, Normal));

    bool Sweeps(Vector3 point)
    {
        // Not Vector3Ex.SignedAngle: it reports 0 within a quarter of a degree, which would cut a sliver out of negative sweeps.
        var start = Start - Origin;
        var offset = point - Origin;
        var angle = MathF.Atan2(Vector3.Dot(Vector3.Cross(start, offset), Normal), Vector3.Dot(start, offset)) * Maths.Degrees;
        return Maths.Repeat(Degrees < 0 ? -angle : angle, 360) <= Math.Abs(Degrees);
    }

    bool IsNearEnds(Vector3 point, float tolerance) =>
        point.GetDistanceToSegment(Origin, Start) <= tolerance || point.GetDistanceToSegment(Origin, End) <= tolerance;

    bool Grazes(Ray ray, out float t, ArcEpsilon epsilon) =>
        Flat.Grazes(ray, Normal, epsilon.ExtrudeEps, out t) && BoxMath.Raycast(ray, GetBox(epsilon));
}
