using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>Keys, identified by their label in the current keyboard layout. All other keys are ignored.</summary>
public enum Key
{
    None,
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    D0, D1, D2, D3, D4, D5, D6, D7, D8, D9,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    LeftShift, RightShift, LeftCtrl, RightCtrl, LeftAlt, RightAlt, LeftMeta, RightMeta,
    Escape, Enter, Tab, Space, Backspace, Insert, Delete, Home, End, PageUp, PageDown,
    Left, Right, Up, Down,
    Minus, Equals, LeftBracket, RightBracket, Backslash, Semicolon, Quote, Backquote, Comma, Period, Slash,
    Pause, CapsLock, ScrollLock, NumLock,
    Keypad0, Keypad1, Keypad2, Keypad3, Keypad4, Keypad5, Keypad6, Keypad7, Keypad8, Keypad9,
    KeypadPeriod, KeypadDivide, KeypadMultiply, KeypadMinus, KeypadPlus, KeypadEnter, KeypadEquals,
}

static class Keys
{
    static readonly Dictionary<SDL_Keycode, Key> specialKeys = new()
    {
        [SDL_Keycode.SDLK_LSHIFT] = Key.LeftShift,
        [SDL_Keycode.SDLK_RSHIFT] = Key.RightShift,
        [SDL_Keycode.SDLK_LCTRL] = Key.LeftCtrl,
        [SDL_Keycode.SDLK_RCTRL] = Key.RightCtrl,
        [SDL_Keycode.SDLK_LALT] = Key.LeftAlt,
        [SDL_Keycode.SDLK_RALT] = Key.RightAlt,
        [SDL_Keycode.SDLK_LGUI] = Key.LeftMeta,
        [SDL_Keycode.SDLK_RGUI] = Key.RightMeta,
        [SDL_Keycode.SDLK_ESCAPE] = Key.Escape,
        [SDL_Keycode.SDLK_TAB] = Key.Tab,
        [SDL_Keycode.SDLK_SPACE] = Key.Space,
        [SDL_Keycode.SDLK_RETURN] = Key.Enter,
        [SDL_Keycode.SDLK_BACKSPACE] = Key.Backspace,
        [SDL_Keycode.SDLK_INSERT] = Key.Insert,
        [SDL_Keycode.SDLK_DELETE] = Key.Delete,
        [SDL_Keycode.SDLK_HOME] = Key.Home,
        [SDL_Keycode.SDLK_END] = Key.End,
        [SDL_Keycode.SDLK_PAGEUP] = Key.PageUp,
        [SDL_Keycode.SDLK_PAGEDOWN] = Key.PageDown,
        [SDL_Keycode.SDLK_LEFT] = Key.Left,
        [SDL_Keycode.SDLK_RIGHT] = Key.Right,
        [SDL_Keycode.SDLK_UP] = Key.Up,
        [SDL_Keycode.SDLK_DOWN] = Key.Down,
        [SDL_Keycode.SDLK_MINUS] = Key.Minus,
        [SDL_Keycode.SDLK_EQUALS] = Key.Equals,
        [SDL_Keycode.SDLK_LEFTBRACKET] = Key.LeftBracket,
        [SDL_Keycode.SDLK_RIGHTBRACKET] = Key.RightBracket,
        [SDL_Keycode.SDLK_BACKSLASH] = Key.Backslash,
        [SDL_Keycode.SDLK_SEMICOLON] = Key.Semicolon,
        [SDL_Keycode.SDLK_APOSTROPHE] = Key.Quote,
        [SDL_Keycode.SDLK_GRAVE] = Key.Backquote,
        [SDL_Keycode.SDLK_COMMA] = Key.Comma,
        [SDL_Keycode.SDLK_PERIOD] = Key.Period,
        [SDL_Keycode.SDLK_SLASH] = Key.Slash,
        [SDL_Keycode.SDLK_PAUSE] = Key.Pause,
        [SDL_Keycode.SDLK_CAPSLOCK] = Key.CapsLock,
        [SDL_Keycode.SDLK_SCROLLLOCK] = Key.ScrollLock,
        [SDL_Keycode.SDLK_NUMLOCKCLEAR] = Key.NumLock,
        [SDL_Keycode.SDLK_KP_0] = Key.Keypad0,
        [SDL_Keycode.SDLK_KP_PERIOD] = Key.KeypadPeriod,
        [SDL_Keycode.SDLK_KP_DIVIDE] = Key.KeypadDivide,
        [SDL_Keycode.SDLK_KP_MULTIPLY] = Key.KeypadMultiply,
        [SDL_Keycode.SDLK_KP_MINUS] = Key.KeypadMinus,
        [SDL_Keycode.SDLK_KP_PLUS] = Key.KeypadPlus,
        [SDL_Keycode.SDLK_KP_ENTER] = Key.KeypadEnter,
        [SDL_Keycode.SDLK_KP_EQUALS] = Key.KeypadEquals,
    };

    public static Key From(SDL_Keycode code) => code switch
    {
        >= SDL_Keycode.SDLK_A and <= SDL_Keycode.SDLK_Z => Key.A + (int)(code - SDL_Keycode.SDLK_A),
        >= SDL_Keycode.SDLK_0 and <= SDL_Keycode.SDLK_9 => Key.D0 + (int)(code - SDL_Keycode.SDLK_0),
        >= SDL_Keycode.SDLK_F1 and <= SDL_Keycode.SDLK_F12 => Key.F1 + (int)(code - SDL_Keycode.SDLK_F1),
        >= SDL_Keycode.SDLK_KP_1 and <= SDL_Keycode.SDLK_KP_9 => Key.Keypad1 + (int)(code - SDL_Keycode.SDLK_KP_1),
        _ => specialKeys.GetValueOrDefault(code),
    };

    /// <summary>The text that a key press enters without an input method, or null if it enters none.</summary>
    public static string? TextOf(in SDL_KeyboardEvent press)
    {
        const SDL_Keymod CommandModifiers = SDL_Keymod.SDL_KMOD_CTRL | SDL_Keymod.SDL_KMOD_ALT | SDL_Keymod.SDL_KMOD_GUI;
        if ((press.mod & CommandModifiers) != 0) return null;
        var code = SDL_GetKeyFromScancode(press.scancode, press.mod, key_event: false);
        if (From(code) is >= Key.Keypad0 and <= Key.Keypad9 and var digit)
            return (press.mod & SDL_Keymod.SDL_KMOD_NUM) != 0 ? $"{digit - Key.Keypad0}" : null;
        return code switch
        {
            SDL_Keycode.SDLK_KP_PERIOD => ".",
            SDL_Keycode.SDLK_KP_MINUS => "-",
            >= SDL_Keycode.SDLK_SPACE and < SDL_Keycode.SDLK_DELETE => ((char)code).ToString(),
            _ => null,
        };
    }
}
