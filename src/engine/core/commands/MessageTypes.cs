using System.Runtime.CompilerServices;
using Google.Protobuf.Reflection;

namespace Tovix3.Tools;

/// <summary>All message types of the protocol, for unpacking a payload whose type is not known in advance.</summary>
public static class MessageTypes
{
    /// <summary>
    /// The first use loads all schemas, which takes about 50 ms. The files are listed here because a search for them would load every
    /// type of the protocol, which takes as long again.
    /// </summary>
    public static readonly TypeRegistry Registry = TypeRegistry.FromFiles(
        AnimationReflection.Descriptor,
        ClientLayerOperateReflection.Descriptor,
        CommandReflection.Descriptor,
        CommonReflection.Descriptor,
        OperationReflection.Descriptor,
        PaintingReflection.Descriptor,
        QuadLayerLinkedReflection.Descriptor,
        ResourcesReflection.Descriptor,
        TovixCreateArchiveReflection.Descriptor);

    /// <summary>Loads the schemas, which sending the first command would otherwise do. Call this early on a background thread.</summary>
    public static void Load() => RuntimeHelpers.RunClassConstructor(typeof(MessageTypes).TypeHandle);
}
