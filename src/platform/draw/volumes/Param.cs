using System.Numerics;
using System.Text.Json;

namespace Tovix.Platform;

/// <summary>One parameter of an effect. A volume passes on only what it overrides.</summary>
public abstract class Param
{
    static long lastWrite;

    /// <summary>The change number of the last value fixed on a result.</summary>
    internal static long LastFix { get; private protected set; }

    /// <summary>The change number of the last write to any parameter or effect switch.</summary>
    internal static long LastWrite => lastWrite;

    public bool Override { get; set => Changes.Set(ref field, value, ref lastWrite); }

    private protected static void Write<T>(ref T field, T value) => Changes.Set(ref field, value, ref lastWrite);
    internal static void Write(ref bool field, bool value) => Changes.Set(ref field, value, ref lastWrite);

    /// <summary>Takes another's value; true when that altered it.</summary>
    internal abstract bool Take(Param other);
    /// <summary>For a profile of one's own.</summary>
    internal abstract void Become(Param other);
    internal abstract bool Reset();
    /// <summary>Reads a value of a profile file; false when it does not fit.</summary>
    internal abstract bool Read(JsonElement value, Func<string, Texture?> textures);
    /// <summary>For <see cref="Read"/>; textures by their names.</summary>
    internal abstract void Write(string name, Utf8JsonWriter json);
}

/// <summary>Numbers clamp to their range.</summary>
public sealed class Param<T> : Param
{
    readonly T first;
    readonly (T Min, T Max)? range;
    T value;
    bool isFixed;

    public Param(T value) => first = this.value = value;
    public Param(T value, T min, T max) : this(value) => range = (min, max);

    /// <summary>The range, where there is one.</summary>
    public T? Min => range is { } r ? r.Min : default;
    /// <inheritdoc cref="Min"/>
    public T? Max => range is { } r ? r.Max : default;

    public T Value
    {
        get => value;
        set => Write(ref this.value, Clamp(value));
    }

    /// <summary>On a result of <see cref="VolumeStack"/>: takes the parameter from the volumes for good.</summary>
    public void Fix(T value)
    {
        if (Put(Clamp(value))) LastFix = Changes.Next();
        isFixed = true;
    }

    T Clamp(T value)
    {
        if (range is not { } r) return value;
        var order = Comparer<T>.Default;   // NaN counts as smallest
        return order.Compare(value, r.Min) < 0 ? r.Min : order.Compare(value, r.Max) > 0 ? r.Max : value;
    }

    internal override bool Take(Param other) => Put(((Param<T>)other).value);
    internal override bool Reset() => Put(first);
    internal override void Become(Param other) => (Override, Value) = (other.Override, ((Param<T>)other).value);

    bool Put(T next)
    {
        if (isFixed || EqualityComparer<T>.Default.Equals(value, next)) return false;
        value = next;
        return true;
    }

    internal override bool Read(JsonElement json, Func<string, Texture?> textures)
    {
        var read = json.ValueKind switch
        {
            JsonValueKind.Number when typeof(T) == typeof(float) => json.GetSingle(),
            JsonValueKind.Number when typeof(T) == typeof(int) => json.TryGetInt32(out var whole) ? whole : null,
            JsonValueKind.Number when typeof(T).IsEnum => Enum.ToObject(typeof(T), json.TryGetInt32(out var number) ? number : 0),
            JsonValueKind.String when typeof(T).IsEnum => Enum.TryParse(typeof(T), json.GetString(), out var named) ? named : null,
            JsonValueKind.String when typeof(T).IsAssignableFrom(typeof(Texture)) => textures(json.GetString()!),
            JsonValueKind.True or JsonValueKind.False when typeof(T) == typeof(bool) => json.GetBoolean(),
            JsonValueKind.Array => Vector(json),
            _ => (object?)null
        };
        if (read is not T fits) return false;
        Value = fits;
        return true;
    }

    internal override void Write(string name, Utf8JsonWriter json)
    {
        switch (value)
        {
            case float number: json.WriteNumber(name, number); break;
            case bool isOn: json.WriteBoolean(name, isOn); break;
            case int or Enum: json.WriteNumber(name, Convert.ToInt32(value)); break;
            case Texture texture: json.WriteString(name, texture.Name); break;
            case Vector2 v: Write([v.X, v.Y]); break;
            case Vector3 v: Write([v.X, v.Y, v.Z]); break;
            case Vector4 v: Write([v.X, v.Y, v.Z, v.W]); break;
        }

        void Write(ReadOnlySpan<float> numbers)
        {
            json.WriteStartArray(name);
            foreach (var number in numbers) json.WriteNumberValue(number);
            json.WriteEndArray();
        }
    }

    // Components that a file leaves out keep their defaults: the alpha of a colour above all.
    object? Vector(JsonElement json)
    {
        Span<float> v = stackalloc float[4];
        if (first is Vector4 four) four.CopyTo(v);
        for (var i = 0; i < Math.Min(4, json.GetArrayLength()); i++)
            if (json[i].ValueKind == JsonValueKind.Number) v[i] = json[i].GetSingle(); else return null;
        return first switch
        {
            Vector2 => new Vector2(v[0], v[1]),
            Vector3 => new Vector3(v[0], v[1], v[2]),
            Vector4 => new Vector4(v),
            _ => null
        };
    }
}
