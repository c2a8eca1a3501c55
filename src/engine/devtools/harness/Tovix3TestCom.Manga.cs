using RuruzAdi;
using Tovix.Platform;
using Tovix3.Tools;
using static Tovix3.Native.NativeBridge;

namespace Tovix3;

// Numbered manga pages. Each is a scene file and a picture in the temporary folder.
public sealed partial class Tovix3TestCom
{
    const string PagePrefix = "M_";

    Routine? pageRoutine;
    bool isPageLoading;

    /// <summary>The page on screen.</summary>
    public int saveIndex { get; private set; }
    /// <summary>The number of the newest page of this run.</summary>
    public int saveIndexMax { get; private set; }

    /// <summary>While this is true, further requests for a page are ignored.</summary>
    public bool IsSwitchingPage => pageRoutine is { Ended: false };

    internal static string TmpFolder => Paths.Data + "/Tmp";

    internal static string MangaScenePath(int index) => $"{TmpFolder}/{PagePrefix}{index}.tovix3d";
    static string MangaPicturePath(int index) => $"{TmpFolder}/Pic_{index}.png";

    public void PreMangaIndex() => LoadIndexManga(Math.Max(saveIndex - 1, 0));
    public void AddMangaIndex() => LoadIndexManga(Math.Min(saveIndex + 1, saveIndexMax));

    /// <summary>Saves the current page and opens another one. The current page stays if either step fails.</summary>
    public void LoadIndexManga(int index) => SwitchPage(() =>
    {
        LoadManga(index);
        return index;
    });

    /// <summary>Saves the current page and opens an empty one after all others, including those of earlier runs.</summary>
    public void CreateNewManga() => SwitchPage(() =>
    {
        saveIndexMax = Math.Max(saveIndexMax, HighestStoredPage()) + 1;
        isPageLoading = true;
        Send(Method.LoadTovixScene, new LoadTovixScene());
        EventManager.Post(LayerEvent.SHOW_SCENE_GIZMO, true);
        return saveIndexMax;
    });

    /// <summary>Opens the first of the pages that earlier runs have left. Returns false if there is none that can be read.</summary>
    public bool ResumeStoredPages()
    {
        if (!File.Exists(MangaScenePath(0)) || ProtocalTools.ReadMsgFromFile<TovixScene>(MangaScenePath(0)) == null) return false;
        saveIndex = 0;
        saveIndexMax = HighestStoredPage();
        LoadManga(0);
        return true;
    }

    /// <summary>Gives the open scene a number that no stored page has, so that turning the page overwrites none.</summary>
    public void NumberSceneAsNewPage() => saveIndex = saveIndexMax = HighestStoredPage() + 1;

    public void SaveManga()
    {
        Log.Info($"Save Manga : M_{saveIndex}");
        Send(Method.SaveTovixScene, new SaveTovixScene { Path = MangaScenePath(saveIndex), ArchiveUUID = saveIndex.ToString() });
    }

    public void SaveMangaPic()
    {
        var path = MangaPicturePath(saveIndex);
        Send(Method.CapturePainting, new CapturePainting { Size = SquareCaptureSize, Path = path });
        Log.Info("截图保存 : " + path);
    }

    /// <summary>A page without a file is an empty scene.</summary>
    public void LoadManga(int index)
    {
        isPageLoading = true;
        LoadSceneOrEmpty(MangaScenePath(index), index.ToString());
        EventManager.Post(LayerEvent.SHOW_SCENE_GIZMO, true);
    }

    /// <summary>The picture that was taken when the page was last left, or null.</summary>
    public Texture? LoadSaveFilePic(int index) =>
        index >= 0 && index <= saveIndexMax && Files.Read(MangaPicturePath(index)) is { } png && Pixels.Decode(png) is { } picture
            ? new(picture)
            : null;

    /// <summary>Returns -1 if no page is stored.</summary>
    static int HighestStoredPage() => Directory.EnumerateFiles(TmpFolder, PagePrefix + "*.tovix3d")
        .Select(static file => int.TryParse(Path.GetFileNameWithoutExtension(file)[PagePrefix.Length..], out var page) ? page : 0)
        .Where(static page => page < int.MaxValue)
        .DefaultIfEmpty(-1)
        .Max();

    /// <param name="requestPage">Sends the load command, and returns the number of the page.</param>
    void SwitchPage(Func<int> requestPage)
    {
        if (!IsSwitchingPage) pageRoutine = Start(SaveAndSwitch(requestPage));
    }

    IEnumerator<Wait> SaveAndSwitch(Func<int> requestPage)
    {
        SaveMangaPic();
        yield return CommandsHandled();
        yield return Wait.FrameEnd;   // captures are taken there
        SaveManga();
        yield return CommandsHandled();
        if (ArchiveCom.Get.lastSaved == null) yield break;

        var index = requestPage();
        yield return CommandsHandled();
        if (ArchiveCom.Get.lastLoad == SceneSource.None) yield break;
        saveIndex = index;
        yield return CommandsHandled();   // those that answer the load
        LookThroughShotCamera();
    }

    /// <summary>Waits until the commands that have been sent are dispatched, and any scene that they load is complete.</summary>
    static Wait CommandsHandled()
    {
        var sentFrame = Loop.Frame;
        return Wait.Until(() => Loop.Frame > sentFrame && !ArchiveCom.Get.isLoading);
    }
}
