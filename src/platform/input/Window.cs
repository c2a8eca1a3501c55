using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>The program's only window, which may be offscreen, and its OpenGL context.</summary>
public static unsafe partial class Window
{
    // In window points, on a screen at 100 %. The smallest window keeps captions legible; an offscreen one is not read by anybody.
    const int FirstWidth = 1280;
    const int FirstHeight = 800;
    const int MinWidth = 900;
    const int MinHeight = 560;
    const int MinOffscreenSize = 64;
    const SDL_WindowFlags Flags =
        SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;

    static SDL_Window* window;
    static SDL_GLContextState* context;
    static int drawingThread;

    public static bool Offscreen { get; private set; }
    public static bool IsOpen => window != null;
    /// <summary>Whether the caller is on the thread that opened the window, the only one that may use OpenGL.</summary>
    public static bool IsDrawingThread => drawingThread == Environment.CurrentManagedThreadId;
    internal static SDL_Window* Handle => window;
    /// <summary>Pixels per window point; typically 2 on high-DPI screens.</summary>
    public static float Density { get; private set; } = 1;
    public static Vector2 SizePx { get; private set; }
    /// <summary>Set when the user asks to close the window. The owner of the frame loop decides whether to exit.</summary>
    public static bool CloseWanted { get; set; }
    /// <summary>The path of the last file that was dropped on the window. Whoever handles it sets this back to null.</summary>
    public static string? DroppedFile { get; set; }
    /// <summary>
    /// Called when the connection to the X server breaks, as it does when the user logs out. The process ends right afterwards.
    /// </summary>
    public static Action? DisplayLost { get; set; }
    public static bool Focused { get; private set; } = true;
    /// <summary>The change number of the last event that requires a full redraw of the window.</summary>
    public static long Version { get; private set; }

    /// <summary>Opens the window and makes its context current. Returns null on success, or an error message.</summary>
    /// <param name="width">0 for a size that suits the screen.</param>
    public static string? Open(string title, int width, int height, bool offscreen)
    {
        Offscreen = offscreen;
        if (!offscreen && OperatingSystem.IsLinux() && NoDisplay()) return "there is no display";
        if (offscreen) SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen"u8);
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"u8);   // Otherwise a signal only asks to close the window, which can be refused.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition"u8);
        // Otherwise SDL reports touch and pen input twice, as mouse events and as touch events.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"u8);
        SDL_SetHint(SDL_HINT_PEN_TOUCH_EVENTS, "0"u8);
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"u8);   // Also deliver the click that focuses the window.
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO)) return SDL_GetError();
        if (SDL_GetCurrentVideoDriver() == "x11") X11Times.Correct();
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 4);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        var first = Fit(FirstWidth, FirstHeight);
        if (width == 0) (width, height) = (first.x, first.y);
        if (!CreateWindow(title, width, height, holdsScene: true) && !CreateWindow(title, width, height, holdsScene: false))
            return SDL_GetError();
        drawingThread = Environment.CurrentManagedThreadId;
        var smallest = offscreen ? new() { x = MinOffscreenSize, y = MinOffscreenSize } : Fit(MinWidth, MinHeight);
        SDL_SetWindowMinimumSize(window, smallest.x, smallest.y);
        SDL_GL_SetSwapInterval(offscreen ? 0 : 1);   // If vsync is unavailable, the clock alone paces the frames.
        SDL_StopTextInput(window);
        UpdateSize();
        Loop.Wake = Wake;
        if (SDL_GetCurrentVideoDriver() == "x11") XSetIOErrorHandler(&OnDisplayLost);
        return null;
    }

    /// <summary>Enlarges a size by the scale of the screen, as far as there is room.</summary>
    static SDL_Point Fit(int width, int height)
    {
        var screen = SDL_GetPrimaryDisplay();
        SDL_Rect room;
        if (Offscreen || !SDL_GetDisplayUsableBounds(screen, &room)) return new() { x = width, y = height };
        var scale = Math.Max(1, SDL_GetDisplayContentScale(screen));
        return new() { x = Math.Min((int)(width * scale), room.w), y = Math.Min((int)(height * scale), room.h) };
    }

    // A window that holds scenes has a depth buffer and can encode linear light.
    static bool CreateWindow(string title, int width, int height, bool holdsScene)
    {
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, holdsScene ? 24 : 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_FRAMEBUFFER_SRGB_CAPABLE, holdsScene ? 1 : 0);
        window = SDL_CreateWindow(title, width, height, Flags);
        if (window == null) return false;
        context = SDL_GL_CreateContext(window);
        if (context != null) return true;
        SDL_DestroyWindow(window);
        window = null;
        return false;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int OnDisplayLost(nint display)
    {
        Log.Error("The connection to the X server is broken");
        // Any further call to the server would end up here again.
        window = null;
        Loop.Wake = null;
        Guard.Run("The last action before the end", DisplayLost, static action => action?.Invoke());
        return 0;
    }

    [DllImport("libX11.so.6")] static extern nint XSetIOErrorHandler(delegate* unmanaged[Cdecl]<nint, int> handler);

    static bool NoDisplay() =>
        string.IsNullOrEmpty(Environment.GetEnvironmentVariable("DISPLAY"))
            && string.IsNullOrEmpty(Environment.GetEnvironmentVariable("WAYLAND_DISPLAY"));

    /// <summary>Returns the address of an OpenGL function.</summary>
    public static nint Function(string name) => SDL_GL_GetProcAddress(name);

    public static void Swap() => SDL_GL_SwapWindow(window);

    public static string Title
    {
        get => SDL_GetWindowTitle(window) ?? "";
        set => SDL_SetWindowTitle(window, value);
    }

    public static string Clipboard
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    /// <summary>True during text input, when keys go to the text field and the input method.</summary>
    public static bool Typing { get; private set; }

    /// <summary>
    /// Starts text input. The input method shows its candidates next to <paramref name="caret"/>, given in pixels from the lower left.
    /// </summary>
    public static void StartTyping(Rect caret)
    {
        PlaceCaret(caret);
        if (!Typing) SDL_StartTextInput(window);
        Typing = true;
    }

    public static void PlaceCaret(Rect caret)
    {
        var area = new SDL_Rect
        {
            x = (int)(caret.Min.X / Density),
            y = (int)((SizePx.Y - caret.Max.Y) / Density),
            w = (int)MathF.Ceiling(caret.Size.X / Density),
            h = (int)MathF.Ceiling(caret.Size.Y / Density),
        };
        if (IsOpen) SDL_SetTextInputArea(window, &area, 0);
    }

    /// <summary>Ends text input and discards any unfinished composition.</summary>
    public static void StopTyping()
    {
        if (Typing) SDL_StopTextInput(window);
        Typing = false;
        HeldKeys.Clear();
    }

    /// <summary>Discards what the input method has not made into text yet. Returns false if there is nothing.</summary>
    internal static bool DropComposition()
    {
        if (!HeldKeys.Any) return false;
        StopTyping();   // SDL_ClearComposition has no effect on some input methods.
        SDL_StartTextInput(window);
        return Typing = true;
    }

    internal static void Resize(int widthPx, int heightPx)
    {
        if (Offscreen) ReplaceWindow(Math.Max(widthPx, MinOffscreenSize), Math.Max(heightPx, MinOffscreenSize));
        else
        {
            SDL_SetWindowSize(window, (int)MathF.Round(widthPx / Density), (int)MathF.Round(heightPx / Density));
            SDL_SyncWindow(window);   // The window manager may delay or refuse the resize.
        }
        UpdateSize();
    }

    // An offscreen window would keep the framebuffer that it was opened with.
    static void ReplaceWindow(int width, int height)
    {
        if (SizePx == new Vector2(width, height)) return;
        var replaced = window;
        window = SDL_CreateWindow(Title, width, height, Flags);
        if (window == null || !SDL_GL_MakeCurrent(window, context)) throw new InvalidOperationException(SDL_GetError());
        SDL_DestroyWindow(replaced);
    }

    static void UpdateSize()
    {
        int w;
        int h;
        SDL_GetWindowSizeInPixels(window, &w, &h);
        Density = SDL_GetWindowPixelDensity(window) is > 0 and var density ? density : 1;
        if (SizePx == new Vector2(w, h)) return;
        SizePx = new(w, h);
        // Positions from before count from another lower edge, and under the pointer is now another place. So a drag ends here.
        if (Input.IsPointerDown) Input.Send(new() { Kind = InputKind.Cancel });
        Invalidate();
        Screen.RaiseChanged();
    }

    static void Invalidate() => Version = Changes.Next();

    public static void Close()
    {
        Loop.Wake = null;
        if (context != null) SDL_GL_DestroyContext(context);
        if (window != null) SDL_DestroyWindow(window);
        context = null;
        drawingThread = 0;
        window = null;
        SizePx = default;
        SDL_Quit();
    }
}
