// The baseline of the start: the least that a program on the same libraries must do to show a picture.
using SDL;
using Silk.NET.OpenGL;
using Tovix.Benchmarks;
using static SDL.SDL3;

const int Width = 1280;
const int Height = 800;

unsafe
{
    if (args is ["--offscreen"]) SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen"u8);
    SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO);
    SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 4);
    SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
    var window = SDL_CreateWindow("Bare"u8, Width, Height, SDL_WindowFlags.SDL_WINDOW_OPENGL);
    if (window == null || SDL_GL_CreateContext(window) == null) throw new InvalidOperationException(SDL_GetError());
    new BarePass(GL.GetApi(static name => SDL_GL_GetProcAddress(name)), Width, Height).Run();
    SDL_GL_SwapWindow(window);
}
Console.WriteLine("shown");
Console.OpenStandardInput().CopyTo(Stream.Null);   // Stays until its memory has been measured.
