using System.Text.Json.Serialization;

namespace Tovix.Platform;

public readonly record struct CurveKey(float Time, float Value);

/// <summary>
/// A cubic Hermite curve through keys with distinct, sorted times. It is constant before the first key and after the last.
/// </summary>
public sealed class Curve
{
    readonly List<CurveKey> keys = [];

    public Curve() { }

    [JsonConstructor]
    public Curve(IReadOnlyList<CurveKey> keys)
    {
        foreach (var key in keys) Add(key.Time, key.Value);
    }

    public IReadOnlyList<CurveKey> Keys => keys;

    /// <summary>The time of the last key.</summary>
    [JsonIgnore]
    public float Length => keys.Count == 0 ? 0 : keys[^1].Time;

    /// <summary>Adds a key. Returns false if there already is one at that time, or if the key is not finite.</summary>
    public bool Add(float time, float value)
    {
        var index = IndexAfter(time);
        if (index > 0 && keys[index - 1].Time == time || !float.IsFinite(time + value)) return false;
        keys.Insert(index, new(time, value));
        return true;
    }

    public void RemoveAt(int index) => keys.RemoveAt(index);

    /// <summary>Removes the key at exactly that time. Returns false if there is none.</summary>
    public bool Remove(float time)
    {
        var index = IndexAfter(time) - 1;
        if (index < 0 || keys[index].Time != time) return false;
        RemoveAt(index);
        return true;
    }

    public float At(float time)
    {
        if (keys.Count == 0) return 0;
        var next = IndexAfter(time);
        if (next == 0) return keys[0].Value;
        if (next == keys.Count) return keys[^1].Value;
        var a = keys[next - 1];
        var b = keys[next];
        var span = b.Time - a.Time;
        var t = (time - a.Time) / span;
        var left = Slope(next - 1) * span;
        var right = Slope(next) * span;
        var t2 = t * t;
        var t3 = t * t * t;
        return (2 * t3 - 3 * t2 + 1) * a.Value + (t3 - 2 * t2 + t) * left + (3 * t2 - 2 * t3) * b.Value + (t3 - t2) * right;
    }

    /// <summary>Returns the tangent at a key: the slope between its neighbours, one-sided at the ends.</summary>
    float Slope(int index)
    {
        var before = keys[Math.Max(0, index - 1)];
        var after = keys[Math.Min(keys.Count - 1, index + 1)];
        return (after.Value - before.Value) / (after.Time - before.Time);
    }

    /// <summary>Returns the index of the first key after the given time.</summary>
    int IndexAfter(float time)
    {
        var low = 0;
        var high = keys.Count;
        while (low < high)
        {
            var middle = (low + high) / 2;
            if (keys[middle].Time <= time) low = middle + 1;
            else high = middle;
        }
        return low;
    }
}
