using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3.Native;

/// <summary>Hands each command that came in to those who asked for its method, once a frame, before all other services act.</summary>
public sealed class NativeBridgeCom : ComSingleton<NativeBridgeCom>, IUpdate
{
    sealed class Handler(Delegate asked, Action<Any?> call)
    {
        // Services outlive everything; handlers of scene components go with their component.
        readonly Component? owner = asked.Target as Component;

        public readonly Delegate Asked = asked;
        public readonly Action<Any?> Call = call;
        public bool Removed;

        public bool Listens => !Removed && (owner == null || owner.Alive());
    }

    /// <summary>All others work on a scene; a host that is too early gets a line in the log, and no half-made node.</summary>
    static readonly HashSet<Method> beforeAnyScene =
    [
        Method.LoadAsset, Method.LoadTovixScene, Method.SaveTovixScene, Method.SetScreenOrientation, Method.EditCreateSettings, Method.SetIsPreviewPose,
        Method.GetProjectInfo, Method.GetArchiveNodeList, Method.GetCurSelectArchiveNodes, Method.GetCameraNodeList, Method.GetLightNodeList,
    ];

    // Lists are replaced, never changed: a handler added during a command waits for the next one.
    readonly Dictionary<Method, Handler[]> events = [];

    public void AddCmdEventListener(Method main, Action<Any?> handler) => Add(main, handler, handler);

    /// <summary>Removes every registration of it.</summary>
    public void RemoveCmdEventListener(Method main, Delegate handler)
    {
        foreach (var known in events.GetValueOrDefault(main, []))
            if (known.Asked.Equals(handler)) known.Removed = true;
    }

    /// <inheritdoc cref="ComSingleton{T}.On{TMessage}"/>
    public new void On<TMessage>(Method main, Action<TMessage> handler) where TMessage : IMessage<TMessage>, new() =>
        Add(main, handler, details =>
        {
            if (ProtocalTools.Unpack<TMessage>(details, ProtocalTools.NameOf(main)) is { } message) handler(message);
        });

    /// <inheritdoc cref="ComSingleton{T}.On(Method, Action)"/>
    public new void On(Method main, Action handler) => Add(main, handler, _ => handler());

    void Add(Method main, Delegate asked, Action<Any?> call) =>
        events[main] = [.. events.GetValueOrDefault(main, []).Where(static h => h.Listens), new Handler(asked, call)];

    void IUpdate.Update(in Tick frame)
    {
        var commands = NativeBridge.GetCmdList();
        if (commands.Count == 0) return;
        Drawing.InvalidateOverlays();
        InputCom.Get.SetTickCounting();
        foreach (var command in commands)
            if (events.TryGetValue(command.Main, out var handlers) && IsInTime(command.Main)) Dispatch(command, handlers);
    }

    static bool IsInTime(Method main)
    {
        if (LayerCom.Get.layers != null || beforeAnyScene.Contains(main)) return true;
        Log.Warn($"{ProtocalTools.NameOf(main)} came before any scene: ignored");
        return false;
    }

    static void Dispatch(Command command, Handler[] handlers)
    {
        foreach (var handler in handlers)
        {
            if (!handler.Listens) continue;
            try { handler.Call(command.Details); }
            catch (Exception e) { Log.Error($"{ProtocalTools.NameOf(command.Main)} failed", e); }
        }
    }
}
