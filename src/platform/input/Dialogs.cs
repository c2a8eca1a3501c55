using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>The system's file dialogs. The callback runs on the main thread in a later frame, with null when the user cancels.</summary>
public static unsafe class Dialogs
{
    static readonly Queue<(string? Path, bool IsScripted)> answers = new();
    static readonly Dictionary<string, nint> filters = [];   // never freed, because SDL reads them until the dialog closes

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
            var userData = GCHandle.ToIntPtr(GCHandle.Alloc((done, unavailable)));
            if (save) SDL_ShowSaveFileDialog(&OnClosed, userData, Window.Handle, FilterFor(filter), 1, location);
            else SDL_ShowOpenFileDialog(&OnClosed, userData, Window.Handle, FilterFor(filter), 1, location, false);
        }
    }

    static SDL_DialogFileFilter* FilterFor(string extensions)
    {
        if (filters.TryGetValue(extensions, out var known)) return (SDL_DialogFileFilter*)known;
        var text = (byte*)Marshal.StringToCoTaskMemUTF8(extensions);
        var filter = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)sizeof(SDL_DialogFileFilter));
        *filter = new() { name = text, pattern = text };
        filters[extensions] = (nint)filter;
        return filter;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void OnClosed(nint userData, byte** files, int filter)
    {
        var handle = GCHandle.FromIntPtr(userData);
        var (done, unavailable) = ((Action<string?>, Action))handle.Target!;
        handle.Free();
        if (files == null) Log.Warn($"The window for choosing a file could not be shown: {SDL_GetError()}");
        // Depending on the system, a cancelled dialog reports no file or an empty name.
        var path = files == null || *files == null || **files == 0 ? null : Marshal.PtrToStringUTF8((nint)(*files));
        Loop.Post(files == null ? unavailable : () => done(path));
    }
}
