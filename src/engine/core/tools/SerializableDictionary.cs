/*
 * Stores a dictionary as one JSON object with a list of keys and a list of values, matched by
 * index. The attribute names a factory, which builds a converter for the key and value types at
 * hand. That converter passes both lists through a private record, using the caller's options.
 */
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Tovix3.DataTypes;

/// <summary>A dictionary that is stored as two parallel lists, so that its keys can be of any type.</summary>
[JsonConverter(typeof(ParallelListsConverter))]
public sealed class SerializableDictionary<TKey, TValue> : Dictionary<TKey, TValue> where TKey : notnull;

sealed class ParallelListsConverter : JsonConverterFactory
{
    /// <summary>
    /// The parameter names are the JSON property names, so renaming them breaks stored data. A list
    /// absent from the JSON arrives as null and is read as empty.
    /// </summary>
    sealed record Lists<TKey, TValue>(List<TKey>? _keys, List<TValue>? _values);

    sealed class Converter<TKey, TValue> : JsonConverter<SerializableDictionary<TKey, TValue>> where TKey : notnull
    {
        // The surplus of the longer list is ignored.
        public override SerializableDictionary<TKey, TValue> Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
        {
            var lists = JsonSerializer.Deserialize<Lists<TKey, TValue>>(ref reader, options)!;
            var map = new SerializableDictionary<TKey, TValue>();
            // Only paired keys are checked: keys [a, a] with values [1, 2] throw, but with values
            // [1] they give a = 1.
            foreach (var (key, value) in (lists._keys ?? []).Zip(lists._values ?? []))
                if (key == null || !map.TryAdd(key, value)) throw new JsonException($"The key \"{key}\" is missing or occurs twice.");
            return map;
        }

        /// <summary>
        /// Keys and Values enumerate in the same order, which keeps the pairs aligned.
        /// </summary>
        public override void Write(Utf8JsonWriter writer, SerializableDictionary<TKey, TValue> map, JsonSerializerOptions options) =>
            JsonSerializer.Serialize(writer, new Lists<TKey, TValue>([.. map.Keys], [.. map.Values]), options);
    }

    public override bool CanConvert(Type type) =>
        type.IsGenericType && type.GetGenericTypeDefinition() == typeof(SerializableDictionary<,>);

    public override JsonConverter CreateConverter(Type type, JsonSerializerOptions options) =>
        (JsonConverter)Activator.CreateInstance(typeof(Converter<,>).MakeGenericType(type.GenericTypeArguments))!;
}
