using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>
/// Gives X11 input events the time at which they happened. SDL stamps them when it reads them. After a slow frame, the second click of a
/// double click would then seem to be a replayed one, or to come too late.
/// </summary>
static unsafe class X11Times
{
    const int KeyPress = 2;
    const int MotionNotify = 6;
    const int GenericEvent = 35;

    static readonly ServerClock clock = new();
    static ulong serverTimeMs;   // of the X11 event that SDL is translating; 0 if it has none

    public static void Correct()
    {
        SDL_SetX11EventHook(&Read, 0);
        SDL_SetEventFilter(&Stamp, 0);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool Read(nint data, nint xEvent)
    {
        serverTimeMs = TimeOf((byte*)xEvent);
        if (*(int*)xEvent == KeyPress && Window.Typing) HeldKeys.Press((byte*)xEvent, serverTimeMs);
        return true;
    }

    // The offsets are those of XKeyEvent.time, which button and motion events share, XGenericEventCookie.data and XIEvent.time.
    static ulong TimeOf(byte* e) => *(int*)e switch
    {
        >= KeyPress and <= MotionNotify => *(nuint*)(e + 56),
        GenericEvent when *(byte**)(e + 48) is var details && details != null => *(nuint*)(details + 40),
        _ => 0,
    };

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool Stamp(nint data, SDL_Event* e)
    {
        if ((SDL_EventType)e->type == SDL_EventType.SDL_EVENT_KEY_DOWN) HeldKeys.Release(serverTimeMs);
        if ((SDL_EventType)e->type == SDL_EventType.SDL_EVENT_TEXT_INPUT) HeldKeys.Clear();
        var isInput = (SDL_EventType)e->type is >= SDL_EventType.SDL_EVENT_KEY_DOWN and <= SDL_EventType.SDL_EVENT_FINGER_CANCELED;
        if (isInput && serverTimeMs != 0) e->common.timestamp = clock.ToLocalNs(serverTimeMs, e->common.timestamp);
        return true;
    }
}
