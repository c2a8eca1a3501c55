using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>The system's file dialogs. The callback runs on the main thread in a later frame, with null when the user cancels.</summary>
public static unsafe class Dialogs
{
    static readonly Queue<(string? Path, bool IsScripted)> answers = new();

    /// <summary>
    /// Queues the result of the next dialog, for scripts and tests. That of a script is only for dialogs that a script opens: a person who
    /// uses the same window is asked.
    /// </summary>
    public static void Answer(string? path, bool isScripted = false) => answers.Enqueue((path, isScripted));

    /// <param name="filter">File extensions, such as "png;jpg".</param>
    /// <param name="location">The folder or file that the dialog starts with.</param>
    /// <param name="unavailable">Runs in place of <paramref name="done"/> if the system has no dialog. By default that is a cancel.</param>
    public static void Open(string filter, Action<string?> done, string? location = null, Action? unavailable = null) =>
        Show(filter, done, location, unavailable, save: false);

    /// <inheritdoc cref="Open"/>
    public static void Save(string filter, Action<string?> done, string? location = null, Action? unavailable = null) =>
        Show(filter, done, location, unavailable, save: true);

    static void Show(string filter, Action<string?> done, string? location, Action? unavailable, bool save)
    {
        unavailable ??= () => done(null);
        if (answers.TryPeek(out var answer) && answer.IsScripted == Input.IsScripted)
        {
            answers.Dequeue();
            Loop.Post(() => done(answer.Path));
        }
        else if (Window.Offscreen) Loop.Post(unavailable);
        else
        {
            var request = new Request(filter, done, unavailable);
            var userData = GCHandle.ToIntPtr(GCHandle.Alloc(request));
            if (save) SDL_ShowSaveFileDialog(&OnClosed, userData, Window.Handle, request.Filter, 1, location);
            else SDL_ShowOpenFileDialog(&OnClosed, userData, Window.Handle, request.Filter, 1, location, false);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void OnClosed(nint userData, byte** files, int filter)
    {
        var handle = GCHandle.FromIntPtr(userData);
        var request = (Request)handle.Target!;
        handle.Free();
        if (files == null) Log.Warn($"The window for choosing a file could not be shown: {SDL_GetError()}");
        // Depending on the system, a cancelled dialog reports no file or an empty name.
        var path = files == null || *files == null || **files == 0 ? null : Marshal.PtrToStringUTF8((nint)(*files));
        request.Free();
        Loop.Post(files == null ? request.Unavailable : () => request.Done(path));
    }

    // Keeps the filter in native memory, because SDL reads it until the dialog closes.
    sealed class Request
    {
        public readonly Action<string?> Done;
        public readonly Action Unavailable;
        public readonly SDL_DialogFileFilter* Filter;

        public Request(string extensions, Action<string?> done, Action unavailable)
        {
            Done = done;
            Unavailable = unavailable;
            var text = Encoding.UTF8.GetBytes(extensions + "\0");
            Filter = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)(sizeof(SDL_DialogFileFilter) + text.Length));
            var copy = (byte*)(Filter + 1);
            text.CopyTo(new Span<byte>(copy, text.Length));
            *Filter = new() { name = copy, pattern = copy };
        }

        public void Free() => NativeMemory.Free(Filter);
    }
}
