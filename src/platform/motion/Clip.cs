using System.Text.Json.Serialization;

namespace Tovix.Platform;

public enum ClipWrap { Once, Loop }

/// <summary>A curve and what it moves: a property of the transform at a path below the player, "" for the player's own.</summary>
public sealed record ClipCurve(string Path, string Property, Curve Curve);

/// <summary>
/// Curves for a tree of objects. Properties, as files store them: localPosition.x to .z, localRotation.x to .w,
/// localScale.x to .z, localEulerAngles.x to .z (degrees), blendShape.NAME (0 to 100).
/// </summary>
public sealed class Clip
{
    readonly List<ClipCurve> curves = [];

    public Clip(string name = "") => Name = name;

    [JsonConstructor]
    public Clip(string name, float frameRate, ClipWrap wrap, IReadOnlyList<ClipCurve> curves) : this(name)
    {
        (FrameRate, Wrap) = (frameRate, wrap);
        foreach (var curve in curves ?? []) Bind(curve.Path, curve.Property, curve.Curve);
    }

    public string Name { get; set; }

    /// <summary>For editors; playing is smooth whatever it says.</summary>
    public float FrameRate { get; set; } = 60;
    public ClipWrap Wrap { get; set; }
    public IReadOnlyList<ClipCurve> Curves => curves;

    /// <summary>Seconds to the last key of all curves.</summary>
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

    /// <summary>Counts the bindings ever made, so that players know when to look again.</summary>
    internal int Version { get; private set; }

    /// <summary>Takes the place of what was bound there.</summary>
    public void Bind(string path, string property, Curve curve)
    {
        var index = curves.FindIndex(c => c.Path == path && c.Property == property);
        if (index < 0) curves.Add(new(path, property, curve));
        else curves[index] = new(path, property, curve);
        Version++;
    }

    /// <summary>Puts the objects below <paramref name="root"/> as they stand at that time.</summary>
    public void Pose(Transform root, float seconds) => new BoundClip(this, root).Write(seconds);

    public override string ToString() => Name;
}
