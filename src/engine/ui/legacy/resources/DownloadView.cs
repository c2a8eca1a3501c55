/*
 * Fills a network tab from DataModel's catalogue and a local tab from a scan of the cache. On
 * both, picking a group refills the second list, and picking an item only records it, in urlText
 * or chosenFile, for the button below to act on. A catalogue refresh is requested with
 * UPDATE_RES_CONFIG, and UPDATE_DOWNLOADVIEW brings the lists up to date. The running download is
 * tracked apart from the choice, so it survives a change of tab and the closing of the view.
 */
using System.Numerics;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>Lists the catalogue and downloads its files on one tab; lists and deletes the cached files on the other.</summary>
public sealed class DownloadView : BaseView
{
    const int NetworkTab = 0;
    const int LocalTab = 1;
    const int GroupCells = 4;
    const int ItemCells = 4;
    const int Cells = GroupCells + ItemCells;
    const int Lines = 8;

    readonly Toggle[] tabs = new Toggle[2];
    int curTabIndex;
    RectNode netPanel = null!;
    RectNode localPanel = null!;
    ChoiceList typeScroll = null!;
    ChoiceList resScroll = null!;
    ChoiceList typeLocalScroll = null!;
    ChoiceList resLocalScroll = null!;
    Label urlText = null!;
    ProgressBar bar = null!;
    PushButton downBtn = null!;
    RES_TYPE currentSelect;
    /// <summary>
    /// Null means that no folder is chosen; the empty string is a folder of its own, listed as "/".
    /// </summary>
    string? chosenFolder;
    FileInfo? chosenFile;
    /// <summary>
    /// The address being downloaded, or null. It is not read back from urlText, which changes with
    /// the selection, so that OnCancel aborts the right download.
    /// </summary>
    string? runningAddress;

    static DownloadView() => LegacyWindow.Register<DownloadView>(Vector2.UnitY, LegacyWindow.BesideToolbar);

    protected override void BindEvent() => this.Listen(DOWNLOAD_EVENT.UPDATE_DOWNLOADVIEW, OnUpdateDownload);

    protected override void Init()
    {
        rect.Title("资源下载", Cells, rect);
        var head = rect.Row();
        var group = head.Add<ToggleGroup>();
        AddTab(NetworkTab, "网络资源");
        AddTab(LocalTab, "本地资源");
        head.Button("刷新", cells: 2).Slim().Clicked += Reload;
        head.Button("关闭", cells: 2).Slim().Clicked += OnHide;

        netPanel = rect.Row(column: true);
        (typeScroll, resScroll) = AddLists(netPanel);
        urlText = netPanel.Line("", Cells);
        var actions = netPanel.Row();
        bar = actions.Progress(cells: 4);
        downBtn = actions.Button("下载", cells: 2);
        downBtn.Clicked += OnClickDownload;
        actions.Button("取消", cells: 2).Clicked += OnCancel;

        localPanel = rect.Row(column: true);
        (typeLocalScroll, resLocalScroll) = AddLists(localPanel);
        localPanel.Button("删除", Cells).Clicked += OnClickImport;
        // This comes last, because switching the tab on can run ChangeTab, which needs both panels
        // and their lists.
        tabs[NetworkTab].IsOn = true;

        void AddTab(int tab, string caption)
        {
            tabs[tab] = head.Toggle(caption, group, cells: 2).Slim();
            tabs[tab].Changed += isOn =>
            {
                // A tab that is switched off reports a change too, and must not bring its panel
                // back.
                if (isOn) ChangeTab(tab);
            };
        }
    }

    static (ChoiceList Groups, ChoiceList Items) AddLists(RectNode parent)
    {
        var row = parent.Row();
        return (new(row, GroupCells, Lines), new(row, ItemCells, Lines));
    }

    public override void OnShow()
    {
        base.OnShow();
        // The catalogue is requested only while there is none. ChangeTab fills the lists with what
        // is there now, and OnUpdateDownload refills them later.
        if (DataModel.Instance.resDict == null) EventManager.Post(DOWNLOAD_EVENT.UPDATE_RES_CONFIG);
        ChangeTab(curTabIndex);
    }

    public override void OnHide()
    {
        base.OnHide();
        Clear();
    }

    /// <summary>
    /// Forgets the choices on both tabs but leaves runningAddress alone, so a running download goes
    /// on and its next progress report sets the bar again.
    /// </summary>
    void Clear()
    {
        currentSelect = default;
        chosenFolder = null;
        chosenFile = null;
        urlText.Text = "";
        bar.Value = 0;
    }

    public void ChangeTab(int tab)
    {
        curTabIndex = tab;
        Clear();
        netPanel.Object.Active = tab == NetworkTab;
        localPanel.Object.Active = tab != NetworkTab;
        if (tab == NetworkTab) UpdateTypeView();
        else UpdateLocalView();
    }

    void Reload()
    {
        if (curTabIndex == NetworkTab) EventManager.Post(DOWNLOAD_EVENT.UPDATE_RES_CONFIG);
        else UpdateLocalView();
    }

    void OnUpdateDownload()
    {
        Log.Info("更新下载");
        UpdateTypeView();
    }

    void UpdateTypeView()
    {
        RES_TYPE[] kinds = [.. DataModel.Instance.GetRes().Select(static kind => kind.Key).Order()];
        // IndexOf gives -1 if the catalogue lacks the current kind, so no entry is marked.
        typeScroll.Show(kinds, static kind => kind.ToString(), OnSelectType, Array.IndexOf(kinds, currentSelect));
        UpdateResView();
    }

    void OnSelectType(RES_TYPE kind)
    {
        currentSelect = kind;
        UpdateResView();
    }

    // The address is cleared, or its file would be stored under a kind that was chosen later.
    void UpdateResView()
    {
        urlText.Text = "";
        resScroll.Show([.. DataModel.Instance.GetRes()[currentSelect]], static record => record.file_name, OnSelectRes);
    }

    void OnSelectRes(ResObject record) => urlText.Text = DownloadManager.AddressOf(record.uri);

    void UpdateLocalView()
    {
        // Scans before reading localDict, so that files downloaded or deleted since the last look
        // are taken into account.
        DataModel.Instance.ScanLocalDir();
        var folders = DataModel.Instance.localDict;
        typeLocalScroll.Show([.. folders.Keys], static folder => folder == "" ? "/" : folder, OnSelectLocalType,
            chosenFolder == null ? -1 : folders.IndexOf(chosenFolder));
        UpdateLocalResView();
    }

    void OnSelectLocalType(string folder)
    {
        chosenFolder = folder;
        UpdateLocalResView();
    }

    void UpdateLocalResView()
    {
        // The refilled list starts without a choice; a file kept from before could be deleted
        // although it is no longer shown.
        chosenFile = null;
        // A chosen folder can be missing after a new scan, which gives an empty list.
        var files = chosenFolder == null ? null : DataModel.Instance.localDict.GetValueOrDefault(chosenFolder);
        resLocalScroll.Show(files ?? [], static file => Path.GetFileNameWithoutExtension(file.Name), OnSelectLocalRes);
    }

    void OnSelectLocalRes(FileInfo file) => chosenFile = file;

    /// <summary>Deletes the chosen file from the cache.</summary>
    public void OnClickImport()
    {
        if (chosenFile != null)
        {
            Log.Info("删除资源" + chosenFile.FullName);
            LogTools.ShowError(chosenFile.Delete);
        }
        UpdateLocalView();
    }

    /// <summary>Downloads the shown address. Besides its place in the cache, the file gets a copy in the folder of its kind.</summary>
    public void OnClickDownload()
    {
        var address = urlText.Text;
        if (address == "" || runningAddress != null) return;
        // The folder is fixed at the click, because currentSelect may have changed by the time the
        // reply arrives.
        var folder = Path.Combine(PathTools.FileCache, currentSelect.ToString());
        // Must precede DownloadUrl, which can report a failure before it returns. In the reverse
        // order, the reset would come first and the button would stay disabled.
        SetRunning(address);
        DownloadManager.DownloadUrl(address, reply =>
        {
            // The path is not null here, because DownloadUrl refuses an address without a cache
            // path before it can succeed. An address ending in "actor/a.txb" gives "a.txb" in the
            // folder of the kind.
            var target = Path.Combine(folder, Path.GetFileName(DownloadManager.CachePathOf(address)!));
            if (DownloadManager.WriteToCache(target, reply)) Log.Info("下载成功" + target);
            SetRunning(null);
        }, _ => SetRunning(null), (received, total) => bar.Value = (float)received / total);
    }

    public void OnCancel()
    {
        // ClearDownload calls the failure callback before it returns, and that resets
        // runningAddress, the bar and the button.
        if (runningAddress != null) DownloadManager.ClearDownload(runningAddress);
    }

    /// <summary>
    /// Without this, the callbacks of a running download would still reach the bar and the button
    /// of a destroyed view.
    /// </summary>
    protected override void Destroyed() => OnCancel();

    /// <summary>
    /// Changes the three together, so that the button can be used exactly while no download is
    /// running.
    /// </summary>
    void SetRunning(string? address)
    {
        runningAddress = address;
        bar.Value = 0;
        downBtn.Interactable = address == null;
    }
}
