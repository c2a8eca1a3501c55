/*
 * Collects an ONNX graph as protobuf bytes and wraps it into a model at the end. The constructor
 * declares the input, then each constant or node is appended at once and returns a generated name
 * that later nodes use as input. ONNX requires nodes sorted by dependency, so the order of calls
 * matters. ToModel comes last and once, because it appends the outputs to the same graph.
 */
using System.Runtime.InteropServices;

namespace RuruzAdi.Vision;

/// <summary>
/// Builds an ONNX model of float tensors with one input. Constants and nodes return the name of their result.
/// The field numbers are those of onnx.proto.
/// </summary>
sealed class OnnxGraph
{
    public const string Input = "image";

    const int IrVersion = 8;
    const int Opset = 13;
    const int FloatType = 1;

    /// <summary>
    /// Protobuf allows repeated fields to be interleaved, so constants and nodes can be written as
    /// they come.
    /// </summary>
    readonly ProtoWriter graph = new ProtoWriter().String(2, "graph");
    int tensorCount;

    public OnnxGraph(params int[] inputShape)
    {
        var shape = new ProtoWriter();
        foreach (var size in inputShape) shape.Message(1, new ProtoWriter().Integer(1, size));
        graph.Message(11, ValueInfo(Input, new ProtoWriter().Integer(1, FloatType).Message(2, shape)));
    }

    /// <summary>The attribute that pads as TensorFlow's "same" does.</summary>
    public static (string, object) SamePadding => ("auto_pad", "SAME_UPPER");

    public static (string, object) Strides(int stride) => ("strides", new[] { stride, stride });

    /// <summary>
    /// The values must be in row-major order and as many as the product of the shape, which is not
    /// checked here.
    /// </summary>
    public string Constant(float[] values, params int[] shape)
    {
        var name = NewName();
        var data = MemoryMarshal.AsBytes(values.AsSpan());
        graph.Message(5, new ProtoWriter().Integers(1, shape).Integer(2, FloatType).String(8, name).Bytes(9, data));
        return name;
    }

    public string Node(string operation, string[] inputs, params (string Name, object Value)[] attributes)
    {
        var result = NewName();
        var node = new ProtoWriter();
        foreach (var input in inputs) node.String(1, input);
        node.String(2, result).String(4, operation);
        foreach (var (name, value) in attributes) node.Message(5, Attribute(name, value));
        graph.Message(1, node);
        return result;
    }

    /// <summary>
    /// Outputs are declared with an element type but no shape, and their order here is the order of
    /// the model's results.
    /// </summary>
    public byte[] ToModel(params string[] outputs)
    {
        foreach (var name in outputs) graph.Message(12, ValueInfo(name, new ProtoWriter().Integer(1, FloatType)));
        return new ProtoWriter().Integer(1, IrVersion).Message(7, graph).Message(8, new ProtoWriter().Integer(2, Opset)).ToArray();
    }

    /// <summary>
    /// Constants and nodes share the counter, so names run t1, t2, and so on, and cannot clash with
    /// the input's name.
    /// </summary>
    string NewName() => $"t{++tensorCount}";

    static ProtoWriter ValueInfo(string name, ProtoWriter tensorType) =>
        new ProtoWriter().String(1, name).Message(2, new ProtoWriter().Message(1, tensorType));

    /// <summary>
    /// The runtime type of the value picks both the field and the matching type code: 0.1f goes to
    /// field 2 with code 1, an int array to field 8 with code 7. Other types, such as double or
    /// long, throw.
    /// </summary>
    static ProtoWriter Attribute(string name, object value)
    {
        const int TypeField = 20;
        var attribute = new ProtoWriter().String(1, name);
        return value switch
        {
            float number => attribute.Float(2, number).Integer(TypeField, 1),
            int number => attribute.Integer(3, number).Integer(TypeField, 2),
            string text => attribute.String(4, text).Integer(TypeField, 3),
            int[] numbers => attribute.Integers(8, numbers).Integer(TypeField, 7),
            _ => throw new ArgumentException($"The attribute {name} cannot hold a {value.GetType().Name}"),
        };
    }
}
