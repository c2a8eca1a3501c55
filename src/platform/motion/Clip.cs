using System.Text.Json.Serialization;

namespace Tovix.Platform;

public enum ClipWrap { Once, Loop }

/// <summary>Binds a curve to a property of the object at a path relative to the player. An empty path means the player's object.</summary>
public sealed record ClipCurve(string Path, string Property, Curve Curve);

/// <summary>
/// Animation curves for an object hierarchy. Files store these property names: localPosition.x to .z, localRotation.x to .w,
/// localScale.x to .z, localEulerAngles.x to .z (degrees) and blendShape.NAME (0 to 100).
/// </summary>
public sealed class Clip
{
    readonly List<ClipCurve> curves = [];

    public Clip(string name = "") => Name = name;

    [JsonConstructor]
    public Clip(string name, float frameRate, ClipWrap wrap, IReadOnlyList<ClipCurve> curves) : this(name)
    {
        FrameRate = frameRate;
        Wrap = wrap;
        foreach (var curve in curves ?? [])
            if (curve.Curve != null) Bind(curve.Path, curve.Property, curve.Curve);   // a damaged package may lack it
    }

    public string Name { get; set; }

    /// <summary>A hint for editors. Playback is continuous and ignores it.</summary>
    public float FrameRate { get; set; } = 60;
    public ClipWrap Wrap { get; set; }
    public IReadOnlyList<ClipCurve> Curves => curves;

    /// <summary>The time of the last key of any curve, in seconds.</summary>
    [JsonIgnore]
    public float Length
    {
        get
        {
            var length = 0f;
            foreach (var bound in curves) length = Math.Max(length, bound.Curve.Length);
            return length;
        }
    }

    /// <summary>Returns the time in the clip that shows after so many seconds of playback.</summary>
    internal double TimeAfter(double seconds)
    {
        var length = Length;
        // The exact end does not wrap, so that a slider at 1 shows the last frame and not the first.
        return Wrap == ClipWrap.Loop && length > 0 && (seconds < 0 || seconds > length)
            ? seconds - Math.Floor(seconds / length) * length
            : Math.Clamp(seconds, 0, length);
    }

    /// <summary>Increases when a curve is bound or unbound, so that players know when to resolve the paths again.</summary>
    internal int Version { get; private set; }

    /// <summary>Binds a curve to a property, replacing any curve already bound to it.</summary>
    public void Bind(string path, string property, Curve curve)
    {
        var index = curves.FindIndex(c => c.Path == path && c.Property == property);
        if (index < 0) curves.Add(new(path, property, curve));
        else curves[index] = new(path, property, curve);
        Version++;
    }

    /// <summary>Removes the curve of a property, if it has one.</summary>
    public void Unbind(string path, string property) => Version += curves.RemoveAll(c => c.Path == path && c.Property == property);

    /// <summary>Applies the clip at the given time to the objects under <paramref name="root"/>.</summary>
    public void Pose(Transform root, float seconds) => new BoundClip(this, root).Write(seconds);

    public override string ToString() => Name;
}
