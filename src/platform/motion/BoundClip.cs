/*
 * Resolves each curve path of a clip to a Transform under the root and writes sampled values there
 * on request. Write first calls Rebind if the clip's version differs from the one last bound;
 * Rebind groups the curves into one Track per path, and TryBind puts each curve in its channel
 * slot. The static Write then samples every track whose target is alive and passes the mask,
 * blending position, scale, rotation and blend shapes by the weight.
 */
using System.Numerics;

namespace Tovix.Platform;

/// <summary>A clip whose curve paths have been resolved to the objects under one root.</summary>
public sealed class BoundClip
{
    readonly Clip clip;
    readonly Transform root;
    readonly List<Track> tracks = [];
    /// <summary>
    /// Clip versions start at 0 and only increase, so -1 matches none and the first Write binds.
    /// </summary>
    int boundVersion = -1;

    /// <summary>The curves of one transform. A channel without a curve keeps its current value.</summary>
    sealed class Track(Transform target)
    {
        public readonly Transform Target = target;
        /// <summary>
        /// In these arrays, index 0 to 3 stands for x, y, z and w. TryBind uses the array length to
        /// reject channels that a property lacks.
        /// </summary>
        public readonly Curve?[] Position = new Curve?[3];
        public readonly Curve?[] Rotation = new Curve?[4];
        public readonly Curve?[] Scale = new Curve?[3];
        public readonly Curve?[] Euler = new Curve?[3];
        public readonly List<(SkinnedRenderer Renderer, int Shape, Curve Curve)> Shapes = [];
    }

    public BoundClip(Clip clip, Transform root)
    {
        this.clip = clip;
        this.root = root;
    }

    public Clip Clip => clip;

    /// <summary>
    /// Applies the clip at a time. A weight below 1 blends with the current pose, and <paramref name="mask"/> filters the objects.
    /// </summary>
    public void Write(float seconds, float weight = 1, Func<Transform, bool>? mask = null)
    {
        // Only binding or unbinding a curve changes the version. Edits to the keys of a bound
        // curve show without a rebind, because the tracks hold the Curve itself.
        if (boundVersion != clip.Version) Rebind();
        foreach (var track in tracks)
            if (track.Target.Alive() && (mask == null || mask(track.Target))) Write(track, seconds, weight);
    }

    static void Write(Track track, float seconds, float weight)
    {
        var target = track.Target;
        // Channels without a curve are sampled as their current value, so blending leaves them as
        // they are. With x at 2, a curve value of 6 and a weight of 0.25, x becomes 3.
        if (Sample(track.Position, target.LocalPosition, seconds, out var position))
            target.LocalPosition = weight == 1 ? position : Vector3.Lerp(target.LocalPosition, position, weight);
        if (Sample(track.Scale, target.LocalScale, seconds, out var scale))
            target.LocalScale = weight == 1 ? scale : Vector3.Lerp(target.LocalScale, scale, weight);
        if (Rotation(track, seconds) is { } rotation)
            target.LocalRotation = weight == 1 ? rotation : Quaternion.Slerp(target.LocalRotation, rotation, weight);
        foreach (var (renderer, shape, curve) in track.Shapes)
        {
            if (!renderer.Alive()) continue;
            var current = renderer.GetShape(shape);
            // The same linear blend for a single number: from 20 towards 100 at weight 0.5 gives
            // 60.
            renderer.SetShape(shape, weight == 1 ? curve.At(seconds) : current + (curve.At(seconds) - current) * weight);
        }
    }

    /// <summary>If there are both kinds of curves, an Euler curve overrides its own axis only.</summary>
    static Quaternion? Rotation(Track track, float seconds)
    {
        var rotation = SampleQuaternion(track, seconds);
        if (!HasCurves(track.Euler)) return rotation;
        // Axes without an Euler curve take their angle from the sampled quaternion, or from the
        // current rotation if there is none. The result of Sample is not needed, since HasCurves
        // was checked above.
        Sample(track.Euler, Maths.ToEuler(rotation ?? track.Target.LocalRotation), seconds, out var euler);
        return Maths.FromEuler(euler);
    }

    static Quaternion? SampleQuaternion(Track track, float seconds)
    {
        if (!HasCurves(track.Rotation)) return null;
        var current = track.Target.LocalRotation;
        var sampled = new Quaternion(
            track.Rotation[0]?.At(seconds) ?? current.X, track.Rotation[1]?.At(seconds) ?? current.Y,
            track.Rotation[2]?.At(seconds) ?? current.Z, track.Rotation[3]?.At(seconds) ?? current.W);
        // Components are interpolated separately, so the result is rarely of unit length: midway
        // between (0, 0, 0, 1) and (0, 1, 0, 0) it is about 0.707. A quaternion near zero has no
        // direction to normalize, so null makes the caller treat it as having no rotation curves.
        return sampled.LengthSquared() > 1e-12f ? Quaternion.Normalize(sampled) : null;
    }

    static bool Sample(Curve?[] curves, Vector3 current, float seconds, out Vector3 value)
    {
        // The value is filled in even without curves; the return value tells the caller whether to
        // write it back.
        value = new(curves[0]?.At(seconds) ?? current.X, curves[1]?.At(seconds) ?? current.Y, curves[2]?.At(seconds) ?? current.Z);
        return HasCurves(curves);
    }

    static bool HasCurves(Curve?[] curves)
    {
        foreach (var curve in curves)
            if (curve != null) return true;
        return false;
    }

    void Rebind()
    {
        boundVersion = clip.Version;
        tracks.Clear();
        var found = new Dictionary<string, Track?>();
        foreach (var (path, property, curve) in clip.Curves)
        {
            if (!found.TryGetValue(path, out var track))
            {
                track = (path == "" ? root : root.Child(path)) is { } target ? new(target) : null;
                // Missing paths are stored as null too, so each path is looked up once and its
                // remaining curves are skipped.
                found[path] = track;
                if (track != null) tracks.Add(track);
            }
            // A clip may animate bones that this figure lacks; those are skipped silently.
            if (track != null && !TryBind(track, property, curve)) Log.Warn($"The clip {clip} moves \"{property}\", which no object has");
        }
    }

    static bool TryBind(Track track, string property, Curve curve)
    {
        // For "localPosition.y" this splits off "y", which becomes channel 1. Blend shape names
        // may contain dots themselves, so they are cut after the prefix instead.
        var dot = property.LastIndexOf('.');
        if (dot < 0) return false;
        if (property.StartsWith("blendShape."))
        {
            if (track.Target.Get<SkinnedRenderer>() is not { } renderer) return false;
            var shape = renderer.ShapeIndex(property["blendShape.".Length..]);
            if (shape >= 0) track.Shapes.Add((renderer, shape, curve));
            return shape >= 0;
        }
        var channels = property[..dot] switch
        {
            "localPosition" => track.Position,
            "localRotation" => track.Rotation,
            "localScale" => track.Scale,
            "localEulerAngles" => track.Euler,
            _ => null,
        };
        var channel = property[(dot + 1)..] switch { "x" => 0, "y" => 1, "z" => 2, "w" => 3, _ => -1 };
        // "localPosition.w" gives channel 3, which is outside an array of three and is rejected;
        // "localRotation.w" fits.
        if (channels == null || channel < 0 || channel >= channels.Length) return false;
        channels[channel] = curve;
        return true;
    }
}
