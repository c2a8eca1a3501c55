using static RuruzAdi.Menu;

namespace RuruzAdi;

/// <summary>The rows for browsing the asset library, which adding and replacing share.</summary>
static class LibraryRows
{
    const int MaxNameLength = 12;
    const int KeptNameLength = 8;

    /// <summary>Shows the sources of assets in bottom row 1: a library folder, and the self-made objects of one kind.</summary>
    public static void OpenSources(ClickKey<string> folderKey, string folder, string selfMadeKind)
    {
        ButtonParams[] row =
        [
            Branch("搜索").Disabled() with { newEvent = folderKey.Event },
            Branch("常用").Disabled() with { newEvent = folderKey.Event },
            Branch("已购").Posts(folderKey, folder),
            Branch("自制").Posts(BMDiyInfo.evtKey, selfMadeKind),
        ];
        EventManager.Post(UIEvent.MAIN_UI_REFESH_BOTTOM_SECOND, true, row);
    }

    /// <summary>The subfolders and packages of a folder, each posting its full path. Null if the library has no such folder.</summary>
    public static ButtonParams[]? Folder(string folder, ClickKey<string> folderKey, ClickKey<string> packageKey) =>
        LabAssetsTools.GetAssets(folder)?.Select(item => item.isTail
            ? SmallPush(Abbreviate(item.displayName)).Enabled().Posts(packageKey, item.fullPath)
            : Branch(item.displayName).Posts(folderKey, item.fullPath)).ToArray();

    static string Abbreviate(string name) => name.Length > MaxNameLength ? "..." + name[^KeptNameLength..] : name;
}
