namespace Zarn;

/// <summary>A convex solid, given as the planes of its faces with their normals pointing outward.</summary>
static class Convex
{
    public static bool Contains(ReadOnlySpan<Plane> faces, Vector3 point, float tolerance)
    {
        foreach (var face in faces)
            if (Plane.DotCoordinate(face, point) > tolerance) return false;
        return true;
    }

    /// <summary>Clips the ray by every face. A ray that starts inside reports where it leaves.</summary>
    public static bool Raycast(ReadOnlySpan<Plane> faces, Ray ray, out float t)
    {
        t = 0;
        var enter = float.NegativeInfinity;
        var leave = float.PositiveInfinity;
        foreach (var face in faces)
        {
            var height = Plane.DotCoordinate(face, ray.Origin);
            var climb = Vector3.Dot(face.Normal, ray.Direction);
            if (climb < 0) enter = Math.Max(enter, -height / climb);
            else if (climb > 0) leave = Math.Min(leave, -height / climb);
            else if (height > 0) return false;
        }
        if (!(enter <= leave && leave > 0 && float.IsFinite(leave))) return false;   // NaN included
        t = enter > 0 ? enter : leave;
        return true;
    }
}
