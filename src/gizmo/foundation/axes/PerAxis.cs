namespace Zarn;

/// <summary>One value for each signed axis, in the order +X +Y +Z -X -Y -Z, or +X +Y -X -Y in two dimensions.</summary>
public sealed class PerAxis<T>
{
    readonly T[] items;

    public PerAxis(Func<int, AxisSign, T> create, int dimensions = 3)
    {
        items = new T[2 * dimensions];
        for (var i = 0; i < items.Length; i++) items[i] = create(i % dimensions, (AxisSign)(i / dimensions));
    }

    public PerAxis(Func<T> create, int dimensions = 3) : this((_, _) => create(), dimensions) { }

    public int Dimensions => items.Length / 2;
    public T First => items[0];

    public ref T this[int axisIndex, AxisSign sign] => ref items.AsSpan((int)sign * Dimensions, Dimensions)[axisIndex];

    public void Each(Action<T> action) => Array.ForEach(items, action);

    /// <summary>Passes each value with its axis index and sign.</summary>
    public void Each(Action<int, AxisSign, T> action)
    {
        for (var i = 0; i < items.Length; i++) action(i % Dimensions, (AxisSign)(i / Dimensions), items[i]);
    }

    /// <summary>Applies the action to both signs of one axis.</summary>
    public void Each(int axisIndex, Action<T> action)
    {
        action(this[axisIndex, AxisSign.Positive]);
        action(this[axisIndex, AxisSign.Negative]);
    }

    public Span<T>.Enumerator GetEnumerator() => items.AsSpan().GetEnumerator();
}
