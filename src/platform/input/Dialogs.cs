using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using SDL;
using static SDL.SDL3;

namespace Tovix.Platform;

/// <summary>The system's windows for choosing files. Answers come in step 5 of a frame, null when cancelled.</summary>
public static unsafe class Dialogs
{
    static readonly Queue<string?> scripted = new();

    /// <summary>Scripted runs have nobody to choose: they put the answer here before they ask.</summary>
    public static void Answer(string? path) => scripted.Enqueue(path);

    /// <param name="filter">File endings, such as "png;jpg".</param>
    public static void Open(string filter, Action<string?> done) => Ask(filter, done, save: false);
    public static void Save(string filter, Action<string?> done) => Ask(filter, done, save: true);

    static void Ask(string filter, Action<string?> done, bool save)
    {
        if (scripted.TryDequeue(out var answer) || Window.Offscreen)
        {
            Loop.Post(() => done(answer));
            return;
        }
        var question = new Question(filter, done);
        var user = GCHandle.ToIntPtr(GCHandle.Alloc(question));
        if (save) SDL_ShowSaveFileDialog(&Answered, user, Window.Handle, question.Filter, 1, (byte*)null);
        else SDL_ShowOpenFileDialog(&Answered, user, Window.Handle, question.Filter, 1, (byte*)null, false);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Answered(nint user, byte** files, int filter)
    {
        var handle = GCHandle.FromIntPtr(user);
        var question = (Question)handle.Target!;
        handle.Free();
        if (files == null) Log.Error($"The window for choosing a file could not be shown: {SDL_GetError()}");
        var path = files == null || *files == null ? null : Marshal.PtrToStringUTF8((nint)(*files));
        question.Free();
        Loop.Post(() => question.Done(path));
    }

    // The filter has to stay where it is until the answer comes.
    sealed class Question
    {
        public readonly Action<string?> Done;
        public readonly SDL_DialogFileFilter* Filter;

        public Question(string endings, Action<string?> done)
        {
            Done = done;
            var text = Encoding.UTF8.GetBytes(endings + "\0");
            Filter = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)(sizeof(SDL_DialogFileFilter) + text.Length));
            var copy = (byte*)(Filter + 1);
            text.CopyTo(new Span<byte>(copy, text.Length));
            *Filter = new() { name = copy, pattern = copy };
        }

        public void Free() => NativeMemory.Free(Filter);
    }
}
