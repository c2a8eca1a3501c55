using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>The system's file dialogs. The callback runs on the main thread in a later frame, with null when the user cancels.</summary>
public static unsafe class Dialogs
{
    static readonly Queue<string?> scriptedResults = new();

    /// <summary>Queues the result of the next dialog, for scripts and tests that have no user.</summary>
    public static void Answer(string? path) => scriptedResults.Enqueue(path);

    /// <param name="filter">File extensions, such as "png;jpg".</param>
    public static void Open(string filter, Action<string?> done) => Show(filter, done, save: false);
    public static void Save(string filter, Action<string?> done) => Show(filter, done, save: true);

    static void Show(string filter, Action<string?> done, bool save)
    {
        if (scriptedResults.TryDequeue(out var answer) || Window.Offscreen)
        {
            Loop.Post(() => done(answer));
            return;
        }
        var request = new Request(filter, done);
        var userData = GCHandle.ToIntPtr(GCHandle.Alloc(request));
        if (save) SDL_ShowSaveFileDialog(&OnClosed, userData, Window.Handle, request.Filter, 1, (byte*)null);
        else SDL_ShowOpenFileDialog(&OnClosed, userData, Window.Handle, request.Filter, 1, (byte*)null, false);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void OnClosed(nint userData, byte** files, int filter)
    {
        var handle = GCHandle.FromIntPtr(userData);
        var request = (Request)handle.Target!;
        handle.Free();
        if (files == null) Log.Error($"The window for choosing a file could not be shown: {SDL_GetError()}");
        var path = files == null || *files == null ? null : Marshal.PtrToStringUTF8((nint)(*files));
        request.Free();
        Loop.Post(() => request.Done(path));
    }

    // Keeps the filter in native memory, because SDL reads it until the dialog closes.
    sealed class Request
    {
        public readonly Action<string?> Done;
        public readonly SDL_DialogFileFilter* Filter;

        public Request(string extensions, Action<string?> done)
        {
            Done = done;
            var text = Encoding.UTF8.GetBytes(extensions + "\0");
            Filter = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)(sizeof(SDL_DialogFileFilter) + text.Length));
            var copy = (byte*)(Filter + 1);
            text.CopyTo(new Span<byte>(copy, text.Length));
            *Filter = new() { name = copy, pattern = copy };
        }

        public void Free() => NativeMemory.Free(Filter);
    }
}
