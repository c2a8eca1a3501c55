using Google.Protobuf.Reflection;

namespace Tovix3.Tools;

/// <summary>All message types of the protocol, for unpacking a payload whose type is not known in advance.</summary>
public static class MessageTypes
{
    /// <summary>The first use loads all schemas, which takes about 100 ms.</summary>
    public static readonly TypeRegistry Registry = TypeRegistry.FromFiles(
        from type in typeof(Command).Assembly.GetTypes()
        where type is { IsAbstract: true, IsSealed: true } && type.Name.EndsWith("Reflection")
        select (FileDescriptor)type.GetProperty("Descriptor")!.GetValue(null)!);
}
