/*
 * Defines how floats, doubles, vectors and enums are read from and written to JSON. Json registers
 * these converters in its options, and the serializer picks one by the type of the value. A number
 * that overflows or an unknown enum name raises a JsonException, which Json.Read logs before it
 * returns null. Enums go through EnumConverterFactory, which builds an EnumConverter for the type
 * at hand.
 */
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tovix.Platform;

/// <summary>Rejects non-finite numbers when reading, and writes them as 0 so that the rest of the file can still be saved.</summary>
sealed class FloatConverter : JsonConverter<float>
{
    public override float Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => ReadFinite(ref reader);

    /// <summary>
    /// GetSingle returns infinity for a number beyond the range of float, such as 1e39, so the
    /// overflow shows only in this check. VectorConverter reads its components through it too.
    /// </summary>
    public static float ReadFinite(ref Utf8JsonReader reader) =>
        reader.GetSingle() is var number && float.IsFinite(number) ? number : throw new JsonException("a number is too large");

    public override void Write(Utf8JsonWriter writer, float value, JsonSerializerOptions options) =>
        writer.WriteNumberValue(float.IsFinite(value) ? value : 0);
}

/// <inheritdoc cref="FloatConverter"/>
sealed class DoubleConverter : JsonConverter<double>
{
    public override double Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
        reader.GetDouble() is var number && double.IsFinite(number) ? number : throw new JsonException("a number is too large");

    public override void Write(Utf8JsonWriter writer, double value, JsonSerializerOptions options) =>
        writer.WriteNumberValue(double.IsFinite(value) ? value : 0);
}

delegate T VectorFactory<T>(ReadOnlySpan<float> components);
delegate void VectorSplitter<T>(T value, Span<float> components);

/// <summary>Converts vectors as {"x": 1, "y": 2}. Also reads r, g, b, a for colours. A missing component is 0.</summary>
sealed class VectorConverter<T>(int size, VectorFactory<T> create, VectorSplitter<T> split) : JsonConverter<T>
{
    static readonly string[] names = ["x", "y", "z", "w"];

    public override T Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
    {
        if (reader.TokenType != JsonTokenType.StartObject) throw new JsonException($"{type.Name} is written as an object with x and y");
        // Has four slots whatever the size, so that a "z" given for a Vector2 can be stored; the
        // slice passed to create drops it.
        Span<float> components = stackalloc float[4];
        while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
        {
            var name = reader.GetString()!;
            reader.Read();
            // The index modulo 4 maps a letter to its component: "g" is at 5 and gives 1, "Z" is
            // at 10 and gives 2. An unknown letter stays negative, because -1 % 4 is -1.
            var component = name.Length == 1 ? "xyzwrgbaXYZWRGBA".IndexOf(name[0]) % 4 : -1;
            // Skip passes over a nested object or array as a whole, so the EndObject that ends the
            // loop is the vector's own.
            if (component < 0) reader.Skip();
            else components[component] = FloatConverter.ReadFinite(ref reader);
        }
        return create(components[..size]);
    }

    public override void Write(Utf8JsonWriter writer, T value, JsonSerializerOptions options)
    {
        Span<float> components = stackalloc float[4];
        split(value, components);
        writer.WriteStartObject();
        for (var i = 0; i < size; i++) writer.WriteNumber(names[i], float.IsFinite(components[i]) ? components[i] : 0);
        writer.WriteEndObject();
    }
}

/// <summary>Reads an enum from its name or number. Writes the number, or the name for a dictionary key.</summary>
sealed class EnumConverter<T> : JsonConverter<T> where T : struct, Enum
{
    public override T Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
        reader.TokenType == JsonTokenType.Number ? (T)Enum.ToObject(typeof(T), reader.GetInt64()) : Parse(reader.GetString());

    public override T ReadAsPropertyName(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => Parse(reader.GetString());

    public override void Write(Utf8JsonWriter writer, T value, JsonSerializerOptions options) =>
        writer.WriteNumberValue(Convert.ToInt64(value));

    public override void WriteAsPropertyName(Utf8JsonWriter writer, T value, JsonSerializerOptions options) =>
        writer.WritePropertyName(value.ToString());

    /// <summary>
    /// TryParse also takes digits and names joined by commas. ToString writes these for values
    /// without a name and for combined flags, so such keys can be read back.
    /// </summary>
    static T Parse(string? text) =>
        Enum.TryParse<T>(text, ignoreCase: true, out var value) ? value : throw new JsonException($"\"{text}\" is not a {typeof(T).Name}");
}

/// <summary>
/// A factory is needed because an EnumConverter serves a single enum type. CanConvert admits only
/// enums, which satisfies the constraint on T.
/// </summary>
sealed class EnumConverterFactory : JsonConverterFactory
{
    public override bool CanConvert(Type type) => type.IsEnum;
    public override JsonConverter CreateConverter(Type type, JsonSerializerOptions options) =>
        (JsonConverter)Activator.CreateInstance(typeof(EnumConverter<>).MakeGenericType(type))!;
}
