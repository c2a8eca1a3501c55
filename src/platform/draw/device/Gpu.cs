using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>The one door to the graphics driver. Everything behind it runs on the frame's thread.</summary>
public static unsafe class Gpu
{
    internal enum Kind { Texture, Framebuffer, Buffer, VertexArray, Program, Renderbuffer }

    static readonly ConcurrentQueue<(Kind Kind, uint Handle)> garbage = new();
    static readonly DebugProc report = Report;   // the driver keeps the address, so this must live on
    static GL? gl;

    public static string Renderer { get; private set; } = "";

    /// <summary>What the driver complained about since somebody last emptied the list.</summary>
    public static List<string> Errors { get; } = [];

    /// <summary>Whether this is the thread that may draw, and the window stands.</summary>
    internal static bool Here => Window.IsDrawingThread;

    /// <summary>Opens by itself with the first call after the window.</summary>
    internal static GL Gl => gl ?? Open();

    static GL Open()
    {
        if (!Window.IsDrawingThread) throw new InvalidOperationException("Drawing needs the window, and the thread that opened it");
        gl = GL.GetApi(Window.Function);
        Renderer = gl.GetStringS(StringName.Renderer);
        gl.Enable(EnableCap.DebugOutput);
        gl.Enable(EnableCap.DebugOutputSynchronous);
        gl.DebugMessageCallback(report, null);
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        gl.VertexAttrib4(MeshBuffers.Color, 1f, 1f, 1f, 1f);   // meshes without colours are white
        gl.VertexAttrib4(MeshBuffers.Normal, 0f, 1f, 0f, 0f);
        return gl;
    }

    static void Report(GLEnum source, GLEnum type, int id, GLEnum severity, int length, nint message, nint user)
    {
        if (type != GLEnum.DebugTypeError) return;
        var text = Marshal.PtrToStringUTF8(message, length);
        Errors.Add(text);
        if (Errors.Count > 100) Errors.RemoveAt(0);
        Log.Error($"Graphics driver: {text}\n{Environment.StackTrace}");
    }

    /// <summary>From any thread, finalisers above all; <see cref="Tidy"/> does it.</summary>
    internal static void Free(Kind kind, uint handle)
    {
        if (handle != 0) garbage.Enqueue((kind, handle));
    }

    /// <summary>Once a frame: gives back what nobody holds any more.</summary>
    internal static void Tidy()
    {
        if (gl == null) return;
        RenderTexture.DropUnused();
        while (garbage.TryDequeue(out var item))
            switch (item.Kind)
            {
                case Kind.Texture: gl.DeleteTexture(item.Handle); break;
                case Kind.Framebuffer: gl.DeleteFramebuffer(item.Handle); break;
                case Kind.Buffer: gl.DeleteBuffer(item.Handle); break;
                case Kind.VertexArray: gl.DeleteVertexArray(item.Handle); break;
                case Kind.Program: gl.DeleteProgram(item.Handle); break;
                case Kind.Renderbuffer: gl.DeleteRenderbuffer(item.Handle); break;
            }
    }
}
