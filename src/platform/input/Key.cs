using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>
/// Keys, identified by their label in the current keyboard layout. All other keys are ignored. The values are SDL's key codes: a character,
/// or for keys without one their position on the keyboard.
/// </summary>
public enum Key
{
    None,
    Backspace = 8, Tab = 9, Enter = 13, Escape = 27, Delete = 127, Space = ' ',
    Quote = '\'', Comma = ',', Minus = '-', Period = '.', Slash = '/', Semicolon = ';', Equals = '=',
    LeftBracket = '[', Backslash = '\\', RightBracket = ']', Backquote = '`',
    D0 = '0', D1, D2, D3, D4, D5, D6, D7, D8, D9,
    A = 'a', B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    CapsLock = 0x40000039, F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    ScrollLock = 0x40000047, Pause, Insert, Home, PageUp,
    End = 0x4000004D, PageDown, Right, Left, Down, Up,
    NumLock, KeypadDivide, KeypadMultiply, KeypadMinus, KeypadPlus, KeypadEnter,
    Keypad1, Keypad2, Keypad3, Keypad4, Keypad5, Keypad6, Keypad7, Keypad8, Keypad9, Keypad0, KeypadPeriod,
    KeypadEquals = 0x40000067,
    LeftCtrl = 0x400000E0, LeftShift, LeftAlt, LeftMeta, RightCtrl, RightShift, RightAlt, RightMeta,
}

static class Keys
{
    public static Key From(SDL_Keycode code) => Enum.IsDefined((Key)code) ? (Key)code : Key.None;

    /// <summary>The text that a key press enters without an input method, or null if it enters none.</summary>
    public static string? TextOf(in SDL_KeyboardEvent press)
    {
        const SDL_Keymod CommandModifiers = SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_ALT | SDL_Keymod.SDL_KMOD_GUI;
        if ((press.mod & CommandModifiers) != 0) return null;
        var code = SDL_GetKeyFromScancode(press.scancode, press.mod, key_event: false);
        if ((Key)code is >= Key.Keypad1 and <= Key.Keypad0 and var digit)
            return (press.mod & SDL_Keymod.SDL_KMOD_NUM) != 0 ? $"{(digit - Key.Keypad1 + 1) % 10}" : null;
        return code switch
        {
            SDL_Keycode.SDLK_KP_PERIOD => ".",
            SDL_Keycode.SDLK_KP_MINUS => "-",
            >= SDL_Keycode.SDLK_SPACE and < SDL_Keycode.SDLK_DELETE => ((char)code).ToString(),
            _ => null,
        };
    }
}
