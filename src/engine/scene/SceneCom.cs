using Tovix.Platform;
using Tovix3.Native;
using Tovix3.Skies;
using VuVOD;

namespace Tovix3;

/// <summary>Loads scenes, notifies the other services before and after, and adds the global volume and the default sky.</summary>
public sealed class SceneCom : ComSingleton<SceneCom>
{
    Routine? latest;

    /// <summary>Raised with the new scene's name while the old scene still exists.</summary>
    public event Action<string>? preLoadScene;
    /// <summary>Raised with the new scene's name when that scene is ready.</summary>
    public event Action<string>? finLoadScene;

    /// <summary>Overlapping loads run one after another. <paramref name="done"/> is called a few frames later.</summary>
    public void LoadSceneSync(string name, Action? done = null) => latest = Start(DoLoadScene(name, done, latest));

    IEnumerator<Wait> DoLoadScene(string name, Action? done, Routine? before)
    {
        if (before is { Ended: false }) yield return Wait.For(before);
        Log.Info(name);
        TemporaryMode.EndAll();
        Guard.Raise(preLoadScene, name);
        // Continues after a failed load too: the old scene is gone, and the caller is waiting for its callback.
        yield return Wait.For(Scenes.Load(name));
        SceneLoadedInit();
        NativeBridgeCom.Get.HasScene = true;
        Guard.Raise(finLoadScene, name);
        done?.Invoke();
        EngineChangeCom.Get.Report();
    }

    static void SceneLoadedInit()
    {
        var profile = Resources.Load<VolumeProfile>("DefaultVolumeProfile");
        if (profile == null) Log.Error("Cant Find DefaultVolumeProfile !!!");
        var volume = new SceneObject("Global Volume");
        volume.Add<Volume>(v => v.Shared = profile);
        Drawing.Surroundings.Reset();
        AssetsCom.Get.AddDefaultSkybox(PaintedSkies.Default);
        Ring.Get.AddGoEntity(volume);
    }
}
