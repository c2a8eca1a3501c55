using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The curves of one transform, by property name.</summary>
/// <param name="path">The transform's path below the object that plays the clip.</param>
public sealed class AnimationNode(Transform target, string path)
{
    public Transform target { get; } = target;
    public string path { get; } = path;
    public Dictionary<string, Curve> curves { get; } = [];

    /// <summary>Returns the property's curve, adding an empty one if there is none.</summary>
    public Curve GetCurve(string key) => curves.TryGetValue(key, out var curve) ? curve : curves[key] = new();

    /// <summary>Returns the property's curve, adding a straight line if there is none.</summary>
    public Curve GetCurveLinear(string key, float start, float end, float startvalue, float endvalue) =>
        curves.TryGetValue(key, out var curve) ? curve : curves[key] = new([new(start, startvalue), new(end, endvalue)]);

    /// <summary>Updates a property in the clip. A curve without keys is left out, because it would set the property to zero.</summary>
    public void Bind(Clip clip, string key)
    {
        if (GetCurve(key) is { Keys.Count: > 0 } curve) clip.Bind(path, key, curve);
        else clip.Unbind(path, key);
    }
}
