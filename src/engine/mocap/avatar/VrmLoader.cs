using System.Diagnostics;
using System.Runtime.CompilerServices;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Loads a VRM avatar into the scene.</summary>
public sealed class VrmLoader : Component
{
    const double MaxMsPerFrame = 1;

    /// <summary>The file's path, relative to the packaged files or absolute.</summary>
    [Template] public string vrmPath = "";

    /// <summary>
    /// Decodes the file in the background and creates the avatar over several frames. The task completes on the main thread, or fails
    /// without creating anything.
    /// </summary>
    public async Task<SceneObject> LoadVrm()
    {
        var path = Path.Combine(Paths.Shipped, vrmPath);
        var file = await Task.Run(() => new VrmFile(Files.Load(path)));
        await new NextFrame();
        var start = Stopwatch.GetTimestamp();
        SceneObject? avatar = null;
        foreach (var created in file.CreateInSteps(Path.GetFileNameWithoutExtension(path)))
        {
            avatar = created;
            if (avatar != null || Stopwatch.GetElapsedTime(start).TotalMilliseconds < MaxMsPerFrame) continue;
            await new NextFrame();
            start = Stopwatch.GetTimestamp();
        }
        return avatar!;
    }

    public static void DestroyVrm(SceneObject avatar) => avatar.Destroy();

    /// <summary>Continues on the main thread.</summary>
    readonly struct NextFrame : INotifyCompletion
    {
        public bool IsCompleted => false;
        public NextFrame GetAwaiter() => this;
        public void OnCompleted(Action continuation) => Loop.Post(continuation);
        public void GetResult() { }
    }
}
