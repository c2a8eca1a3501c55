using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using System.Text;
using Silk.NET.OpenGL;

namespace Tovix.Platform;

/// <summary>The single entry point to OpenGL. All GL calls run on the main thread.</summary>
public static unsafe class Gpu
{
    internal enum Kind { Texture, Framebuffer, Buffer, VertexArray, Program, Renderbuffer }

    /// <summary>A named group of GL calls, which ends when this is disposed.</summary>
    internal readonly ref struct DebugGroup
    {
        public void Dispose() => Gl.PopDebugGroup();
    }

    const int MaxLabelBytes = 255;   // what every driver accepts

    static readonly ConcurrentQueue<(Kind Kind, uint Handle)> freed = new();
    static readonly DebugProc debugCallback = OnDebugMessage;   // the driver holds a pointer to this delegate, so it must not be collected
    static GL? gl;
    static uint emptyVertexArray;

    public static string Renderer { get; private set; } = "";

    /// <summary>Whether a pass may read each pixel of its target before writing it.</summary>
    internal static bool CanDrawInPlace { get; private set; }

    /// <summary>The most recent driver errors, up to 100.</summary>
    public static List<string> Errors { get; } = [];

    /// <summary>Whether the window is open and the current thread may issue GL calls.</summary>
    internal static bool IsAvailable => Window.IsDrawingThread;

    /// <summary>The GL API, initialized on first use. The window must be open.</summary>
    internal static GL Gl => gl ?? Initialize();

    static GL Initialize()
    {
        if (!Window.IsDrawingThread) throw new InvalidOperationException("OpenGL requires an open window and must be called on its thread");
        gl = GL.GetApi(Window.Function);
        Renderer = gl.GetStringS(StringName.Renderer);
        CanDrawInPlace = gl.IsExtensionPresent("GL_ARB_texture_barrier");
        gl.Enable(EnableCap.DebugOutput);
        gl.Enable(EnableCap.DebugOutputSynchronous);
        gl.DebugMessageCallback(debugCallback, null);
        // Debug groups are for capture tools, which see them all the same.
        gl.DebugMessageControl(DebugSource.DontCare, DebugType.DebugTypePushGroup, DebugSeverity.DontCare, 0, null, false);
        gl.DebugMessageControl(DebugSource.DontCare, DebugType.DebugTypePopGroup, DebugSeverity.DontCare, 0, null, false);
        gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        gl.VertexAttrib4(MeshBuffers.Color, 1f, 1f, 1f, 1f);   // meshes without colours are white
        gl.VertexAttrib4(MeshBuffers.Normal, 0f, 1f, 0f, 0f);
        return gl;
    }

    static void OnDebugMessage(GLEnum source, GLEnum type, int id, GLEnum severity, int length, nint message, nint user)
    {
        if (type != GLEnum.DebugTypeError) return;
        var text = Marshal.PtrToStringUTF8(message, length);
        Errors.Add(text);
        if (Errors.Count > 100) Errors.RemoveAt(0);
        Log.Error($"Graphics driver: {text}\n{Environment.StackTrace}");
    }

    /// <summary>Starts a named group of GL calls. Frame captures show the groups as a tree.</summary>
    internal static DebugGroup Group(string name)
    {
        Span<byte> text = stackalloc byte[MaxLabelBytes];
        fixed (byte* message = text) Gl.PushDebugGroup(DebugSource.DebugSourceApplication, 0, Encode(name, text), message);
        return default;
    }

    /// <summary>Names a GL object for frame captures. It must have been bound before.</summary>
    internal static void Label(ObjectIdentifier kind, uint handle, string name)
    {
        Span<byte> text = stackalloc byte[MaxLabelBytes];
        fixed (byte* label = text) Gl.ObjectLabel(kind, handle, Encode(name, text), label);
    }

    static uint Encode(string name, Span<byte> to)
    {
        Encoding.UTF8.TryGetBytes(name.AsSpan(0, Math.Min(name.Length, to.Length / 3)), to, out var length);
        return (uint)length;
    }

    /// <summary>Prepares to draw shapes without vertex buffers, whose shaders derive the corners from the vertex index.</summary>
    internal static void BindNoBuffers()
    {
        if (emptyVertexArray == 0) emptyVertexArray = Gl.GenVertexArray();
        Gl.BindVertexArray(emptyVertexArray);
    }

    /// <summary>Waits until the device has carried out all commands.</summary>
    public static void Finish() => Gl.Finish();

    /// <summary>Queues a GL object for deletion by <see cref="DeleteFreedObjects"/>. Safe on any thread, including finalizers.</summary>
    internal static void Free(Kind kind, uint handle)
    {
        if (handle != 0) freed.Enqueue((kind, handle));
    }

    /// <summary>Deletes the GL objects that are no longer used. Called once per frame.</summary>
    internal static void DeleteFreedObjects()
    {
        if (gl == null) return;
        RenderTexture.DropUnused(RenderTexture.MaxIdleFrames);
        while (freed.TryDequeue(out var item))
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
