using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Shows the built-in scenes by number, and goes on to the next one every ten seconds.</summary>
public sealed class TovixSceneManager : BaseManager
{
    /// <summary>The only scene in portrait. Asking for it also stops the timer until it is shown.</summary>
    public const int Home = 1;
    /// <summary>The scenes after this one are repeated for ever.</summary>
    public const int CycleStart = 3;
    const double SecondsPerScene = 10;

    /// <summary>The scene that is preloaded and waits for the timer.</summary>
    int? pending;
    Routine? loading;
    Routine? sceneCoro;
    bool isCount = true;

    /// <summary>The number of the scene that was shown last.</summary>
    public static int currScene { get; private set; } = CycleStart;

    public override void BindEvent()
    {
        this.Listen(MainEvent.CHANGE_SCENE, OnChangeScene);
        this.Listen(MainEvent.CHANGE_SCENE_RUN, OnChangeRunScene);
    }

    /// <summary>Ends the cycle and leaves the scene as it is.</summary>
    public void Stop()
    {
        StopAll();
        pending = null;
        isCount = true;
    }

    void OnChangeScene(int index)
    {
        LogTools.Log("收到场景加载请求");
        index = Math.Clamp(index, Home, BuiltInScenes.Count);
        if (index == Home) sceneCoro?.Stop();
        if (index is Home or >= CycleStart) Screen.Turn(isPortrait: index == Home);
        BuiltInScenes.Preload(index);
        pending = index;
        if (index is Home or CycleStart) ShowPending();
    }

    void ShowPending()
    {
        if (pending is not { } index) return;
        pending = null;
        loading?.Stop();
        loading = Start(Load(index));
    }

    IEnumerator<Wait> Load(int index)
    {
        // Otherwise the objects of a scene that is still on its way would appear in this one.
        yield return Wait.Frame;
        yield return Wait.Until(static () => !ArchiveCom.Get.isLoading);
        ArchiveCom.Get.CreateEmptyScene($"builtin{index}");
        yield return Wait.Until(static () => !ArchiveCom.Get.isLoading);
        BuiltInScenes.Furnish(index);
        EventManager.Tips("加载完毕");
        EventManager.Tips($"场景读取完毕,开始下一个场景预加载{index + 1}");
        currScene = index < BuiltInScenes.Count ? index : CycleStart;
        OnChangeRunScene(isCount);
        OnChangeScene(currScene + 1);
    }

    void OnChangeRunScene(bool isOpen)
    {
        isCount = isOpen;
        sceneCoro?.Stop();
        if (isOpen) sceneCoro = Start(CountDown());
    }

    IEnumerator<Wait> CountDown()
    {
        while (true)
        {
            LogTools.Log("计时" + SecondsPerScene);
            yield return Wait.Seconds(SecondsPerScene);
            LogTools.Log("展示场景");
            ShowPending();
        }
    }

    public static void OnChangeSceneMain()
    {
        EventManager.Post(UIEvent.SHOW_LOADING_VIEW, true, 0f, false);
        Screen.Turn(isPortrait: true);
    }

    /// <summary>A routine that adds the background of a package to the current scene, and then calls back.</summary>
    public static IEnumerator<Wait> OnSceneLoad(string path, Action done)
    {
        BuiltInScenes.Add(path);
        yield return Wait.Frame;
        done();
    }
}
