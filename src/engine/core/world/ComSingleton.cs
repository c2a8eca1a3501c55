using Google.Protobuf;
using Tovix.Platform;
using Tovix3.Native;

namespace VuVOD;

/// <summary>
/// Base of the services, of which the world has one each. A service lists its commands at the head of its
/// <see cref="Component.Created"/>: <c>On&lt;SelectObject&gt;(Method.SelectObject, Select);</c>
/// </summary>
public abstract class ComSingleton<T> : Component where T : ComSingleton<T>
{
    /// <inheritdoc cref="World.Com{T}"/>
    public static T Get => World.Get.GetSingleton<T>()!;

    /// <summary>The handler gets the unpacked record; a command without it, or with another one, is logged and ignored.</summary>
    protected static void On<TMessage>(Method method, Action<TMessage> handler) where TMessage : IMessage<TMessage>, new() =>
        World.Com<NativeBridgeCom>().On(method, handler);

    /// <summary>For commands that carry no record.</summary>
    protected static void On(Method method, Action handler) => World.Com<NativeBridgeCom>().On(method, handler);
}
