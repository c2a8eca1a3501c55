using System.Numerics;

namespace Tovix.Platform;

/// <summary>A clip with the objects below one root that it moves, looked up once.</summary>
sealed class BoundClip
{
    readonly Clip clip;
    readonly Transform root;
    readonly List<Track> tracks = [];
    int bindings = -1;

    /// <summary>All curves of one transform; a missing part keeps its present value.</summary>
    sealed class Track(Transform target)
    {
        public readonly Transform Target = target;
        public readonly Curve?[] Position = new Curve?[3], Rotation = new Curve?[4], Scale = new Curve?[3], Euler = new Curve?[3];
        public readonly List<(SkinnedRenderer Renderer, int Shape, Curve Curve)> Shapes = [];
    }

    public BoundClip(Clip clip, Transform root) => (this.clip, this.root) = (clip, root);

    public Clip Clip => clip;

    /// <summary>With a weight below 1 only that part of the way from what stands there now; <paramref name="mask"/> picks the objects.</summary>
    public void Write(float seconds, float weight = 1, Func<Transform, bool>? mask = null)
    {
        if (bindings != clip.Bindings) Find();
        foreach (var track in tracks)
            if (track.Target.Alive() && (mask == null || mask(track.Target))) Write(track, seconds, weight);
    }

    static void Write(Track track, float seconds, float weight)
    {
        var t = track.Target;
        if (Sample(track.Position, t.LocalPosition, seconds, out var position))
            t.LocalPosition = weight == 1 ? position : Vector3.Lerp(t.LocalPosition, position, weight);
        if (Sample(track.Scale, t.LocalScale, seconds, out var scale))
            t.LocalScale = weight == 1 ? scale : Vector3.Lerp(t.LocalScale, scale, weight);
        if (Rotation(track, seconds) is { } rotation)
            t.LocalRotation = weight == 1 ? rotation : Quaternion.Slerp(t.LocalRotation, rotation, weight);
        foreach (var (renderer, shape, curve) in track.Shapes)
        {
            if (!renderer.Alive()) continue;
            var now = renderer.GetShape(shape);
            renderer.SetShape(shape, weight == 1 ? curve.At(seconds) : now + (curve.At(seconds) - now) * weight);
        }
    }

    static Quaternion? Rotation(Track track, float seconds)
    {
        if (Any(track.Euler) && Sample(track.Euler, track.Target.LocalEuler, seconds, out var euler)) return Maths.FromEuler(euler);
        if (!Any(track.Rotation)) return null;
        var now = track.Target.LocalRotation;
        var q = new Quaternion(
            track.Rotation[0]?.At(seconds) ?? now.X, track.Rotation[1]?.At(seconds) ?? now.Y,
            track.Rotation[2]?.At(seconds) ?? now.Z, track.Rotation[3]?.At(seconds) ?? now.W);
        return q.LengthSquared() > 1e-12f ? Quaternion.Normalize(q) : null;
    }

    static bool Sample(Curve?[] curves, Vector3 now, float seconds, out Vector3 value)
    {
        value = new(curves[0]?.At(seconds) ?? now.X, curves[1]?.At(seconds) ?? now.Y, curves[2]?.At(seconds) ?? now.Z);
        return Any(curves);
    }

    static bool Any(Curve?[] curves)
    {
        foreach (var curve in curves)
            if (curve != null) return true;
        return false;
    }

    void Find()
    {
        bindings = clip.Bindings;
        tracks.Clear();
        var found = new Dictionary<string, Track?>();
        foreach (var (path, property, curve) in clip.Curves)
        {
            if (!found.TryGetValue(path, out var track))
            {
                track = (path == "" ? root : root.Child(path)) is { } target ? new(target) : null;
                found[path] = track;
                if (track != null) tracks.Add(track);
            }
            // A clip may know bones that this figure lacks.
            if (track != null && !Place(track, property, curve)) Log.Warn($"The clip {clip} moves \"{property}\", which no object has");
        }
    }

    static bool Place(Track track, string property, Curve curve)
    {
        var dot = property.LastIndexOf('.');
        if (dot < 0) return false;
        if (property.StartsWith("blendShape."))
        {
            if (track.Target.Get<SkinnedRenderer>() is not { } renderer) return false;
            var shape = renderer.ShapeIndex(property["blendShape.".Length..]);
            if (shape >= 0) track.Shapes.Add((renderer, shape, curve));
            return shape >= 0;
        }
        var parts = property[..dot] switch
        {
            "localPosition" => track.Position,
            "localRotation" => track.Rotation,
            "localScale" => track.Scale,
            "localEulerAngles" => track.Euler,
            _ => null,
        };
        var part = property[(dot + 1)..] switch { "x" => 0, "y" => 1, "z" => 2, "w" => 3, _ => -1 };
        if (parts == null || part < 0 || part >= parts.Length) return false;
        parts[part] = curve;
        return true;
    }
}
