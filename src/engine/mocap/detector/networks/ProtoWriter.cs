using Google.Protobuf;

namespace RuruzAdi.Vision;

/// <summary>Writes a protobuf message field by field, for the few ONNX messages that do not justify compiling its schema.</summary>
sealed class ProtoWriter
{
    readonly MemoryStream bytes = new();
    readonly CodedOutputStream output;

    public ProtoWriter() => output = new(bytes);

    public ProtoWriter Integer(int field, long value)
    {
        output.WriteTag(field, WireFormat.WireType.Varint);
        output.WriteInt64(value);
        return this;
    }

    public ProtoWriter Integers(int field, int[] values)
    {
        foreach (var value in values) Integer(field, value);
        return this;
    }

    public ProtoWriter Float(int field, float value)
    {
        output.WriteTag(field, WireFormat.WireType.Fixed32);
        output.WriteFloat(value);
        return this;
    }

    public ProtoWriter Bytes(int field, ReadOnlySpan<byte> value)
    {
        output.WriteTag(field, WireFormat.WireType.LengthDelimited);
        output.WriteLength(value.Length);
        output.Flush();
        bytes.Write(value);   // Not WriteBytes, which would copy tens of megabytes of weights once more.
        return this;
    }

    public ProtoWriter String(int field, string value) => Bytes(field, System.Text.Encoding.UTF8.GetBytes(value));

    public ProtoWriter Message(int field, ProtoWriter message)
    {
        message.output.Flush();
        return Bytes(field, message.bytes.GetBuffer().AsSpan(0, (int)message.bytes.Length));
    }

    public byte[] ToArray()
    {
        output.Flush();
        return bytes.ToArray();
    }
}
