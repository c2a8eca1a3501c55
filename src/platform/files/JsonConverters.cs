using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tovix.Platform;

/// <summary>Only finite numbers come in; a broken one of our own is written as 0, so that the rest of the file survives.</summary>
sealed class FloatConverter : JsonConverter<float>
{
    public override float Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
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

delegate T VectorMaker<T>(ReadOnlySpan<float> parts);
delegate void VectorTaker<T>(T value, Span<float> parts);

/// <summary>{"x": 1, "y": 2}; colours may say r, g, b, a. A missing part is 0.</summary>
sealed class VectorConverter<T>(int size, VectorMaker<T> make, VectorTaker<T> take) : JsonConverter<T>
{
    static readonly string[] names = ["x", "y", "z", "w"];

    public override T Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
    {
        if (reader.TokenType != JsonTokenType.StartObject) throw new JsonException($"{type.Name} is written as an object with x and y");
        Span<float> parts = stackalloc float[4];
        while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
        {
            var name = reader.GetString()!;
            reader.Read();
            var part = name.Length == 1 ? "xyzwrgbaXYZWRGBA".IndexOf(name[0]) % 4 : -1;
            if (part < 0) reader.Skip();
            else parts[part] = reader.GetSingle() is var number && float.IsFinite(number) ? number : throw new JsonException("a number is too large");
        }
        return make(parts[..size]);
    }

    public override void Write(Utf8JsonWriter writer, T value, JsonSerializerOptions options)
    {
        Span<float> parts = stackalloc float[4];
        take(value, parts);
        writer.WriteStartObject();
        for (var i = 0; i < size; i++) writer.WriteNumber(names[i], float.IsFinite(parts[i]) ? parts[i] : 0);
        writer.WriteEndObject();
    }
}

/// <summary>Reads a name or a number and writes the number; as a map key it writes the name.</summary>
sealed class EnumConverter<T> : JsonConverter<T> where T : struct, Enum
{
    public override T Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
        reader.TokenType == JsonTokenType.Number ? (T)Enum.ToObject(typeof(T), reader.GetInt64()) : Parse(reader.GetString());

    public override T ReadAsPropertyName(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => Parse(reader.GetString());

    public override void Write(Utf8JsonWriter writer, T value, JsonSerializerOptions options) =>
        writer.WriteNumberValue(Convert.ToInt64(value));

    public override void WriteAsPropertyName(Utf8JsonWriter writer, T value, JsonSerializerOptions options) =>
        writer.WritePropertyName(value.ToString());

    static T Parse(string? text) =>
        Enum.TryParse<T>(text, ignoreCase: true, out var value) ? value : throw new JsonException($"\"{text}\" is no {typeof(T).Name}");
}

sealed class EnumConverters : JsonConverterFactory
{
    public override bool CanConvert(Type type) => type.IsEnum;
    public override JsonConverter CreateConverter(Type type, JsonSerializerOptions options) =>
        (JsonConverter)Activator.CreateInstance(typeof(EnumConverter<>).MakeGenericType(type))!;
}
