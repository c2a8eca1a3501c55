using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;
using VuVOD;

namespace Tovix3.Native;

/// <summary>
/// The command dispatcher. Once per frame, before any other service updates, it passes each queued command to the handlers of its
/// method. A handler added during a command first runs for the next command; one that is removed stops at once.
/// </summary>
public sealed class NativeBridgeCom : ComSingleton<NativeBridgeCom>, IUpdate
{
    readonly Dictionary<Method, ListenerList> events = [];
    long hostFrame = -1;

    /// <summary>Raised once per frame in which there are commands, before they are dispatched.</summary>
    public event Action? Dispatching;
    /// <summary>Raised after them, before anything else can change the scene.</summary>
    public event Action? Dispatched;

    /// <summary>Whether a host may edit something in this frame.</summary>
    public bool IsHostActing => hostFrame == Loop.Frame;

    /// <summary>False until the first scene has been loaded.</summary>
    public bool HasScene { get; internal set; }

    /// <summary>The handler receives the payload as it came, still packed.</summary>
    public IDisposable AddCmdEventListener(Method main, Action<Any?> handler, Component? owner = null) =>
        HandlersOf(main).Add(handler, handler, owner);

    /// <summary>Removes every registration of the handler.</summary>
    public void RemoveCmdEventListener(Method main, Delegate handler)
    {
        while (HandlersOf(main).RemoveLast(handler)) { }
    }

    /// <summary>
    /// Handles a command until <paramref name="owner"/> is destroyed or the result is disposed. The handler receives the unpacked
    /// payload, which is empty if the command came without one. A payload of another type is logged and ignored.
    /// </summary>
    /// <param name="needsScene">
    /// Set it if the handler creates nodes or uses the view's cameras: before the first scene the command is then ignored with a
    /// warning. Settings and queries leave it off, so that a host that sends them early is not kept waiting.
    /// </param>
    public IDisposable On<TMessage>(Method main, Action<TMessage> handler, Component? owner = null, bool needsScene = false)
        where TMessage : IMessage<TMessage>, new()
    {
        void Handle(Any? details)
        {
            var name = ProtocalTools.NameOf(main);
            if (needsScene && !HasScene) Log.Warn($"{name} came before any scene: ignored");
            else if ((details == null ? Request.MissingDetails<TMessage>() : ProtocalTools.Unpack<TMessage>(details, name)) is { } message
                && ProtocalTools.HasKnownChoices(message)) handler(message);
        }
        return HandlersOf(main).Add(Handle, handler, owner);
    }

    /// <summary>Handles a command that has no payload.</summary>
    public IDisposable On(Method main, Action handler, Component? owner = null) =>
        HandlersOf(main).Add((Any? _) => handler(), handler, owner);

    ListenerList HandlersOf(Method main) =>
        events.GetValueOrDefault(main) ?? (events[main] = new(ProtocalTools.NameOf(main), removesAtOnce: true));

    void IUpdate.Update(in Tick frame) => Dispatch();

    /// <summary>Carries out the queued commands. Only the end of the program needs them before the next frame.</summary>
    public void Dispatch()
    {
        if (!NativeBridge.HasCommands) return;
        var commands = NativeBridge.GetCmdList();
        Drawing.InvalidateOverlays();
        var mayEdit = !commands.TrueForAll(static request => request.IsQuery);
        if (mayEdit && commands[0].IsFromHost) hostFrame = Loop.Frame;   // the others are from the host, too
        Guard.Raise(Dispatching);
        foreach (var request in commands) request.Dispatch(events.GetValueOrDefault(request.Method));
        Guard.Raise(Dispatched);
        if (mayEdit) EngineChangeCom.Get.Report();
    }
}
