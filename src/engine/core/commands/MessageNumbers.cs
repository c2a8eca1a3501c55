using System.Collections;
using System.Collections.Concurrent;
using Google.Protobuf;
using Google.Protobuf.Reflection;

namespace Tovix3.Tools;

/// <summary>
/// Checks that a message contains no NaN, infinite or huge float. A single one would spread to every value
/// computed from it, and into the saved file.
/// </summary>
static class MessageNumbers
{
    // Small enough that a product of three such values is still a finite float.
    const float Largest = 1e9f;

    // Per message type, the fields that contain floats at any depth. Most messages have none and cost nothing to check.
    static readonly ConcurrentDictionary<MessageDescriptor, FieldDescriptor[]> fields = new();

    public static bool AreInRange(IMessage message)
    {
        foreach (var field in fields.GetOrAdd(message.Descriptor, FloatFieldsOf))
            if (!IsInRange(field.Accessor.GetValue(message))) return false;
        return true;
    }

    static FieldDescriptor[] FloatFieldsOf(MessageDescriptor type) =>
        [.. type.Fields.InDeclarationOrder().Where(static f => ContainsFloats(f, []))];

    static bool IsInRange(object? value) => value switch
    {
        float number => Math.Abs(number) <= Largest,   // false for NaN
        IMessage part => AreInRange(part),
        IDictionary map => map.Values.Cast<object>().All(IsInRange),
        IEnumerable list and not (string or ByteString) => list.Cast<object>().All(IsInRange),
        _ => true,
    };

    static bool ContainsFloats(FieldDescriptor field, HashSet<MessageDescriptor> seen) =>
        field.FieldType == FieldType.Float ||
        field.FieldType == FieldType.Message && seen.Add(field.MessageType) &&
        field.MessageType.Fields.InDeclarationOrder().Any(f => ContainsFloats(f, seen));
}
