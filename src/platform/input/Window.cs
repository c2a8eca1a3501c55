using System.Numerics;
using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>The one window, or its offscreen stand-in, with the drawing context that belongs to it.</summary>
public static unsafe class Window
{
    static SDL_Window* window;
    static SDL_GLContextState* context;

    public static bool Offscreen { get; private set; }
    public static bool IsOpen => window != null;

    /// <summary>Opens the window and makes its context current; null, or why it could not.</summary>
    public static string? Open(string title, int width, int height, bool offscreen)
    {
        Offscreen = offscreen;
        if (offscreen) SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen"u8);
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO)) return SDL_GetError();
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 4);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 0);
        window = SDL_CreateWindow(title, width, height,
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
        if (window == null) return SDL_GetError();
        context = SDL_GL_CreateContext(window);
        return context == null ? SDL_GetError() : null;
    }

    /// <summary>The address of a GL function, for the drawing layer.</summary>
    public static nint Function(string name) => SDL_GL_GetProcAddress(name);

    public static Vector2 SizePx
    {
        get
        {
            int w, h;
            SDL_GetWindowSizeInPixels(window, &w, &h);
            return new(w, h);
        }
    }

    public static void Swap() => SDL_GL_SwapWindow(window);

    public static void Close()
    {
        if (context != null) SDL_GL_DestroyContext(context);
        if (window != null) SDL_DestroyWindow(window);
        context = null;
        window = null;
        SDL_Quit();
    }
}
