/*
 * Builds a column with a title, three command buttons and two tab bars, whose pages are filled by
 * the static Build methods. Most controls only post an event, and the listeners do the work. The
 * exceptions are the IK switch, which flips a flag in ModModel, and the left bar switch, which
 * activates the bar's object directly. Showing, hiding, resetting, refreshing and CLOSE_ALL_TOGGLE
 * all go through CloseAllTab, which needs the tab bars that Init creates.
 */
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The older main window: two bars of tabs, whose buttons post events.</summary>
public sealed class RuruzAdiView : BaseSimpleView
{
    /// <summary>
    /// The width of a full row. It divides evenly by one, two and three, the button counts that
    /// AddButtons gets here.
    /// </summary>
    const int Cells = 6;
    const int Paintings = 3;

    PushButton btnShowUI = null!;
    RectNode mainPanel = null!;
    TabBar topGroup = null!;
    TabBar btmGroup = null!;

    static RuruzAdiView() => LegacyWindow.RegisterHanging<RuruzAdiView>();

    protected override void BindEvent() => this.Listen(UIEvent.CLOSE_ALL_TOGGLE, CloseAllTab);

    protected override void Init()
    {
        // This button is a child of rect and not of mainPanel, because it must stay reachable
        // while mainPanel is inactive. It starts inactive since the panel starts visible.
        btnShowUI = rect.Button("显示UI", cells: 2);
        btnShowUI.Clicked += () => ShowMainPanel(true);
        btnShowUI.Object.Active = false;

        mainPanel = rect.Row(column: true);
        mainPanel.Title("主界面", Cells, rect);
        AddButtons(mainPanel, ("隐藏", BtnHide), ("重置", BtnReset), ("刷新", BtnDown));

        topGroup = new(mainPanel, Cells);
        topGroup.Add("作品", BuildPaintPanel);
        topGroup.Add("存档", static page => AddButtons(page, Posts("保存", ProtoEvent.SAVE_3D), Posts("读取", ProtoEvent.LOAD_3D)));
        topGroup.Add("拍摄", static page => AddButtons(page, Posts("截图", MainEvent.SAVE_SHOT), Posts("漫画", ProtoEvent.OPEN_MANGA)));
        topGroup.Add("设置", BuildSettingPanel);

        btmGroup = new(mainPanel, Cells);
        // Switching this tab on posts OPEN_ACTOR_VIEW, which the list made in BuildActorPanel
        // listens for. That is how the figures are rescanned when the tab opens.
        btmGroup.Add("角色", BuildActorPanel).Changed += BtnActor;
        btmGroup.Add("场景", BuildScenePanel);
        btmGroup.Add("特效", BuildEffectPanel).Changed += static _ => LogTools.Log("添加特效");
        UpdateVersion();
    }

    /// <summary>
    /// Fits only keys without arguments. Buttons whose event carries a value, such as the download
    /// button, pass their own lambda.
    /// </summary>
    static (string, Action) Posts(string caption, EventKey key) => (caption, () => EventManager.Post(key));

    static void AddButtons(RectNode parent, params (string Caption, Action Clicked)[] buttons)
    {
        var row = parent.Row();
        // Integer division shares the row: three buttons get 2 cells each, two get 3, and four
        // would get 1 each and leave 2 cells unused. An empty list never reaches the division.
        foreach (var (caption, clicked) in buttons) row.Button(caption, Cells / buttons.Length).Slim().Clicked += clicked;
    }

    static void BuildPaintPanel(RectNode page)
    {
        var list = page.Row(column: true).Add<ResourcePanel>(static panel => panel.EntryCells = Cells);
        // The name of the clicked cell's object is its painting number. It must be a whole number,
        // or int.Parse throws.
        list.onClickCell = static button => EventManager.Post(UIEvent.SELECT_PAINTING, int.Parse(button.Object.Name));
        list.SetCellNumber(Paintings, "作品");
    }

    static void BuildSettingPanel(RectNode page)
    {
        var ik = page.Button(IkCaption, Cells).Slim();
        // The label is looked up below the button at each click and handed over, so that
        // OnChangeIK can stay static and still update the caption.
        ik.Clicked += () => OnChangeIK(ik.Object.Below<Label>()!);
        page.SwitchLine("左侧工具栏", Cells, isOn: true).Changed += OnLeftbarEnableTogChange;
        page.SwitchLine("测试面板", Cells).Changed += OnTestTogValueChange;
    }

    static void BuildActorPanel(RectNode page)
    {
        var figures = page.Row(column: true).Add<ResourcePanel>(static panel => panel.EntryCells = Cells);
        figures.Listen(UIEvent.OPEN_ACTOR_VIEW, () =>
        {
            // The folder is scanned before the list is updated, so that the update can work from
            // the new result.
            DataModel.Instance.ScanLocalDir();
            figures.UpdateView(isOn: true);
        });
        AddButtons(page, ("下载", static () => EventManager.Post(START_EVENT.OPEN_DOWNLOAD, true)), ("动画", BtnAnimView));
    }

    static void BuildScenePanel(RectNode page)
    {
        page.SwitchLine("场景轮播", Cells).Changed += OnEnterLoadScene;
        page.SwitchLine("计时", Cells, isOn: true).Changed += OnChangeRunScene;
    }

    static void BuildEffectPanel(RectNode page) => AddButtons(page, Posts("创建面片", ProtoEvent.CREATE_PLANE));

    static void UpdateVersion()
    {
        // Without a server there is no request and no tip. Otherwise both the success and the
        // failure callback end with an empty tip, which replaces the last progress message.
        if (!DownloadManager.HasServer) return;
        DownloadManager.DownloadUri("versionLab.txt", static reply =>
        {
            // If there is no Tovix3TestCom, the assignment is skipped and the version text is
            // dropped.
            Tovix3TestCom.Get?.labVersion = reply.Text;
            EventManager.Tips("");
        }, static _ => EventManager.Tips(""), static (received, total) =>
        {
            // The check avoids dividing by a total of zero. Multiplying first keeps the percentage
            // in whole numbers: 512 of 2048 gives 25, where dividing first would give 0.
            if (total > 0) EventManager.Tips($"加载中:{100 * received / total}%", isAnimated: false);
        }, isCache: false);
    }

    public override void OnShow()
    {
        base.OnShow();
        CloseAllTab();
        EventManager.Post(UIEvent.SHOW_LEFT_BAR, true);
    }

    public override void OnHide()
    {
        base.OnHide();
        CloseAllTab();
    }

    public void CloseAllTab()
    {
        topGroup.Close();
        btmGroup.Close();
    }

    void BtnHide() => ShowMainPanel(false);

    /// <summary>
    /// Keeps exactly one of the panel and its restore button active, and asks the left bar to
    /// follow the panel.
    /// </summary>
    void ShowMainPanel(bool isShow)
    {
        btnShowUI.Object.Active = !isShow;
        mainPanel.Object.Active = isShow;
        EventManager.Post(UIEvent.SHOW_LEFT_BAR, isShow);
    }

    void BtnReset()
    {
        CloseAllTab();
        EventManager.Post(MainEvent.SCENE_RESET);
    }

    void BtnDown()
    {
        CloseAllTab();
        EventManager.Post(DOWNLOAD_EVENT.UPDATE_RES_CONFIG);
    }

    static void BtnActor(bool isOn)
    {
        if (isOn) EventManager.Post(UIEvent.OPEN_ACTOR_VIEW);
    }

    static void BtnAnimView() => EventManager.Post(AnimateEvent.OPEN_ANIMATE_VIEW, true);

    static void OnTestTogValueChange(bool isOn) => EventManager.Post(UIEvent.SHOW_DEBUG_VIEW, isOn);

    static void OnEnterLoadScene(bool isLoad)
    {
        EventManager.Post(MainEvent.CHANGE_SCENE, isLoad ? TovixSceneManager.CycleStart : TovixSceneManager.Home);
        // Starting the carousel also posts the run event, after the scene change. Leaving it posts
        // only the change to the home scene.
        if (isLoad) OnChangeRunScene(true);
    }

    static void OnChangeRunScene(bool isOn) => EventManager.Post(MainEvent.CHANGE_SCENE_RUN, isOn);

    static string IkCaption => ModModel.Instance.isNewIkMode ? "新ik启用" : "默认IK";

    static void OnChangeIK(Label label)
    {
        // The flag must flip before the caption is read, because IkCaption is computed from it
        // each time.
        ModModel.Instance.isNewIkMode ^= true;
        label.Text = IkCaption;
    }

    /// <summary>
    /// Hidden objects are included because a bar that was switched off is inactive and could not be
    /// found again to switch it on. Without a left bar nothing happens.
    /// </summary>
    static void OnLeftbarEnableTogChange(bool isOn) => SceneObject.All<LeftBar>(hidden: true).FirstOrDefault()?.Object.Active = isOn;
}
