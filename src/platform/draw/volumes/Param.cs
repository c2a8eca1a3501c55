using System.Numerics;
using System.Text.Json;

namespace Tovix.Platform;

/// <summary>One parameter of an effect. A volume contributes only the parameters that it overrides.</summary>
public abstract class Param
{
    static long lastWrite;

    /// <summary>The version of the last change made by <see cref="Param{T}.Fix"/>.</summary>
    internal static long LastFix { get; private protected set; }

    /// <summary>The version of the last change to any parameter or to any effect's active flag.</summary>
    internal static long LastWrite => lastWrite;

    public bool Override { get; set => Changes.Set(ref field, value, ref lastWrite); }

    private protected static void Write<T>(ref T field, T value) => Changes.Set(ref field, value, ref lastWrite);
    internal static void Write(ref bool field, bool value) => Changes.Set(ref field, value, ref lastWrite);

    /// <summary>Copies another parameter's value into a blended result. Returns true if the value changed.</summary>
    internal abstract bool SetResult(Param other);
    /// <summary>Copies another parameter's value and override flag.</summary>
    internal abstract void CopyFrom(Param other);
    internal abstract bool Reset();
    /// <summary>Reads the value from a profile file. Returns false if it has the wrong type.</summary>
    internal abstract bool Read(JsonElement value, Func<string, Texture?> textures);
    /// <summary>Writes the value in the format of <see cref="Read"/>. Textures are written by name.</summary>
    internal abstract void Write(string name, Utf8JsonWriter json);
}

/// <summary>A typed parameter. Values are clamped to its range, if it has one.</summary>
public sealed class Param<T> : Param
{
    readonly T defaultValue;
    readonly (T Min, T Max)? range;
    T value;
    bool isFixed;

    public Param(T value) => defaultValue = this.value = value;
    public Param(T value, T min, T max) : this(value) => range = (min, max);

    /// <summary>The limit of the range, or the type's default value if there is no range.</summary>
    public T? Min => range is { } r ? r.Min : default;
    /// <inheritdoc cref="Min"/>
    public T? Max => range is { } r ? r.Max : default;

    public bool IsDefault => EqualityComparer<T>.Default.Equals(value, defaultValue);

    public T Value
    {
        get => value;
        set => Write(ref this.value, Clamp(value));
    }

    /// <summary>Pins a parameter of a <see cref="VolumeStack"/> result to a value; volumes no longer affect it.</summary>
    public void Fix(T value)
    {
        isFixed = false;
        if (TryChange(Clamp(value))) LastFix = Changes.Next();
        isFixed = true;
    }

    T Clamp(T value)
    {
        if (range is not { } r) return value;
        var order = Comparer<T>.Default;   // NaN compares as the smallest value
        return order.Compare(value, r.Min) < 0 ? r.Min : order.Compare(value, r.Max) > 0 ? r.Max : value;
    }

    internal override bool SetResult(Param other) => TryChange(((Param<T>)other).value);
    internal override bool Reset() => TryChange(defaultValue);
    internal override void CopyFrom(Param other)
    {
        Override = other.Override;
        Value = ((Param<T>)other).value;
    }

    bool TryChange(T next)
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
            JsonValueKind.Number when typeof(T) == typeof(int) => json.TryGetInt32(out var integer) ? integer : null,
            JsonValueKind.Number when typeof(T).IsEnum => Enum.ToObject(typeof(T), json.TryGetInt32(out var number) ? number : 0),
            JsonValueKind.String when typeof(T).IsEnum => Enum.TryParse(typeof(T), json.GetString(), out var named) ? named : null,
            JsonValueKind.String when typeof(T).IsAssignableFrom(typeof(Texture)) => textures(json.GetString()!),
            JsonValueKind.True or JsonValueKind.False when typeof(T) == typeof(bool) => json.GetBoolean(),
            JsonValueKind.Array => ReadVector(json),
            _ => (object?)null
        };
        if (read is not T typed) return false;
        Value = typed;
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

    // Components that the file omits keep their defaults, most importantly the alpha of a colour.
    object? ReadVector(JsonElement json)
    {
        Span<float> v = stackalloc float[4];
        if (defaultValue is Vector4 defaults) defaults.CopyTo(v);
        for (var i = 0; i < Math.Min(4, json.GetArrayLength()); i++)
            if (json[i].ValueKind == JsonValueKind.Number) v[i] = json[i].GetSingle(); else return null;
        return defaultValue switch
        {
            Vector2 => new Vector2(v[0], v[1]),
            Vector3 => new Vector3(v[0], v[1], v[2]),
            Vector4 => new Vector4(v),
            _ => null
        };
    }
}
