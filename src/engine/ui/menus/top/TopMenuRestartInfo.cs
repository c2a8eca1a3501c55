using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Starts a new project: an empty scene on a page of the chosen size.</summary>
public sealed class TopMenuRestartInfo : Menu
{
    const string Illustration = "互动插画";
    const string Landscape = "横屏";
    const string Portrait = "竖屏";

    public static readonly ClickKey<string> evtKey = new("MAIN_UI_ON_RESTAR_EVENT");

    /// <summary>Page sizes in pixels, in the order of their buttons.</summary>
    readonly OrderedDictionary<string, (int Width, int Height)> portraitSizeDic = new()
    {
        ["设备尺寸"] = ((int)Math.Min(Screen.Size.X, Screen.Size.Y), (int)Math.Max(Screen.Size.X, Screen.Size.Y)),
        ["正方形"] = (2048, 2048),
        ["1080p"] = (1080, 1920),
        ["4K"] = (2160, 4090),
        ["A4"] = (2480, 3508),
        ["B4"] = (2953, 4169),
        ["明信片"] = (1200, 1800),
        ["海报"] = (5400, 7200),
    };

    public TopMenuRestartInfo()
    {
        On(evtKey, Illustration, OnRestartIkonBtnClick);
        On(evtKey, (_, path) =>
        {
            if (path.Split('_') is [var kind, var orientation, var size]) OnRestart(kind, orientation, size);
        });
    }

    /// <summary>
    /// Receives the chosen page size, or null for a project without a page, and the action that discards the scene. It runs that if the
    /// user agrees. The host sets this.
    /// </summary>
    public static Action<Size?, Action> ConfirmDiscard { get; set; } = static (_, discard) => discard();

    static string PathOf(string orientation, string size) => $"{Illustration}_{orientation}_{size}";

    void OnRestartIkonBtnClick(bool isOn)
    {
        Top.Open(2, isOn, () => SizeRow(Landscape));
        Top.Open(3, isOn, () => SizeRow(Portrait));
    }

    ButtonParams[] SizeRow(string orientation) =>
    [
        Toggle(orientation).Disabled().Posts(evtKey, PathOf(orientation, "0")),
        .. portraitSizeDic.Keys.Select(size => SmallPush(size).Posts(evtKey, PathOf(orientation, size))),
    ];

    void OnRestart(string kind, string orientation, string size)
    {
        CloseRows();
        var page = kind == Illustration ? PageOf(orientation, size) : null;
        ConfirmDiscard(page, () =>
        {
            if (page != null) Tovix3TestCom.SetOpenPaintingMsgByRestart((int)page.Width, (int)page.Height);
            ResetScene();
        });
    }

    Size PageOf(string orientation, string size)
    {
        var (width, height) = portraitSizeDic[size];
        return orientation == Portrait ? new() { Width = width, Height = height } : new() { Width = height, Height = width };
    }

    internal static void CloseRows()
    {
        Top.Remove(1);
        Bottom.Remove(1);
    }

    internal static void ResetScene()
    {
        InputCom.Get.UnSelectTargetObject();
        EventManager.Post(MainEvent.SCENE_RESET);
    }
}
