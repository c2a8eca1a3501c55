using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Loads a VRM avatar into the scene.</summary>
public sealed class VrmLoader : Component
{
    /// <summary>The file's path, relative to the packaged files or absolute.</summary>
    [Template] public string vrmPath = "";

    /// <summary>Decodes the file in the background. The task completes on the main thread, or fails without creating anything.</summary>
    public Task<SceneObject> LoadVrm()
    {
        var path = Path.Combine(Paths.Shipped, vrmPath);
        var result = new TaskCompletionSource<SceneObject>();
        Task.Run(() => new VrmFile(Files.Load(path))).ContinueWith(decoded => Loop.Post(() =>
        {
            try { result.SetResult(decoded.GetAwaiter().GetResult().Create(Path.GetFileNameWithoutExtension(path))); }
            catch (Exception e) { result.SetException(e); }
        }));
        return result.Task;
    }

    public static void DestroyVrm(SceneObject avatar) => avatar.Destroy();
}
