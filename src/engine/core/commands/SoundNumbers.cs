using System.Collections;
using System.Collections.Concurrent;
using Google.Protobuf;
using Google.Protobuf.Reflection;

namespace Tovix3.Tools;

/// <summary>
/// Whether the numbers in a record can be worked with. One place without a value would spread over everything that is
/// measured against it, and into the saved file.
/// </summary>
static class SoundNumbers
{
    // A product of three still has a value.
    const float Largest = 1e9f;

    // Only what holds numbers, however deep: most records are names and indexes, and cost nothing.
    static readonly ConcurrentDictionary<MessageDescriptor, FieldDescriptor[]> fields = new();

    public static bool In(IMessage message)
    {
        foreach (var field in fields.GetOrAdd(message.Descriptor, static d => [.. d.Fields.InDeclarationOrder().Where(f => HoldsNumbers(f, []))]))
            if (!IsSound(field.Accessor.GetValue(message))) return false;
        return true;
    }

    static bool IsSound(object? value) => value switch
    {
        float number => Math.Abs(number) <= Largest,   // false for what is no number
        IMessage part => In(part),
        IDictionary map => map.Values.Cast<object>().All(IsSound),
        IEnumerable list and not (string or ByteString) => list.Cast<object>().All(IsSound),
        _ => true,
    };

    static bool HoldsNumbers(FieldDescriptor field, HashSet<MessageDescriptor> seen) =>
        field.FieldType == FieldType.Float ||
        field.FieldType == FieldType.Message && seen.Add(field.MessageType) && field.MessageType.Fields.InDeclarationOrder().Any(f => HoldsNumbers(f, seen));
}
