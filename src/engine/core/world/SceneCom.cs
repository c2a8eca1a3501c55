using Tovix.Platform;
using Tovix3.Skies;
using VuVOD;

namespace Tovix3;

/// <summary>Loads scenes, tells the other services before and after, and furnishes what was loaded.</summary>
public sealed class SceneCom : ComSingleton<SceneCom>
{
    Routine? latest;

    /// <summary>With the scene's name, while the old scene still stands.</summary>
    public event Action<string>? preLoadScene;
    /// <summary>With the scene's name, when the new scene is furnished.</summary>
    public event Action<string>? finLoadScene;

    /// <summary>Loads asked for meanwhile follow one after another. <paramref name="done"/> runs some frames later.</summary>
    public void LoadSceneSync(string name, Action? done = null) => latest = Start(DoLoadScene(name, done, latest));

    IEnumerator<Wait> DoLoadScene(string name, Action? done, Routine? before)
    {
        if (before is { Ended: false }) yield return Wait.For(before);
        Log.Info(name);
        Tell(preLoadScene, name);
        yield return Wait.For(Scenes.Load(name));   // also when it failed: the old scene is gone, and somebody waits for done
        SceneLoadedInit();
        Tell(finLoadScene, name);
        done?.Invoke();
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

    // One failing service must not leave the others in the old scene.
    static void Tell(Action<string>? listeners, string name)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
            try { listener(name); }
            catch (Exception e) { Log.Error($"{listener.Target} failed at the change to the scene {name}", e); }
    }
}
