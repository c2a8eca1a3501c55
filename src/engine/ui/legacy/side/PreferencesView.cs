/*
 * Builds a page of toggles over settings that other objects hold; the page keeps no copy of them.
 * Each toggle is registered through Add with a function that reads its setting and a handler for
 * its changes. UpdateView goes through the registered toggles and sets each from its reader,
 * without raising the handlers. The last button turns the screen and then hides the page.
 */
using Tovix.Platform;
using Tovix3;
using MagnetismType = Tovix3.EditSublineInfo.Types.MagnetismType;

namespace RuruzAdi;

/// <summary>A page of settings for posing, new objects and snapping, with a button that turns the screen.</summary>
public sealed class PreferencesView : BaseView
{
    const int Cells = 7;

    // Indexed by MagnetismType.
    static readonly string[] des = ["无", "磁力网格", "磁力顶点", "磁力控制器", "磁力定位器", "磁力面", "磁力线"];

    readonly OrientationSwitch orientation = new();
    /// <summary>
    /// Pairs each toggle with the reader of its setting, so a setting added through Add is
    /// refreshed without any change to UpdateView.
    /// </summary>
    readonly List<(Toggle Toggle, Func<bool> IsOn)> toggles = [];

    static PreferencesView() => LegacyWindow.Register<PreferencesView>();

    protected override void Init()
    {
        rect.Title("偏好设置", Cells, rect);
        AddPair("骨骼限制", static () => OptModelIkCom.Get.UseRotateLimits, OnBoneLimitTogChange);
        AddPair("自动切换", static () => GlobalSettingModel.Instance.isAutoChangeCtrl, OnSwitchAutoChangeContrl);
        var creation = AddRow("新建对象");
        Add(creation.Toggle("自动选中", cells: 2), static () => GlobalSettingModel.Instance.isAutoSelect, OnAutoSelectChange);
        Add(creation.Toggle("自动框显", cells: 2), static () => GlobalSettingModel.Instance.isAutoBox, OnAutoBoxChange);

        rect.Line("磁力控制", Cells);
        var modes = rect.Row();
        var group = modes.Add<ToggleGroup>();
        // Makes one toggle per enum value, all in one group. A new MagnetismType value needs a
        // caption in des at its number, or the indexing throws while the page is built.
        foreach (var mode in Enum.GetValues<MagnetismType>())
            Add(modes.Toggle(des[(int)mode], group), () => mode == ModelSublineCom.Get.magnetismType, isOn =>
            {
                // The toggle that goes off reports false and must not write its mode; the one that
                // goes on does the writing.
                if (isOn) OnMagnetismTogValueChange(mode);
            });
        rect.Button("横竖屏切换", Cells).Clicked += OnChangeOrientation;
    }

    RectNode AddRow(string caption)
    {
        var row = rect.Row();
        row.Text(caption, cells: 3, align: Align.Left);
        return row;
    }

    void Add(Toggle toggle, Func<bool> isOn, Action<bool> changed)
    {
        toggle.Changed += changed;
        toggles.Add((toggle, isOn));
    }

    protected override void UpdateView()
    {
        // Silent because a raised change would run the handlers, which log and write the setting
        // back.
        foreach (var (toggle, isOn) in toggles) toggle.SetSilently(isOn());
    }

    void AddPair(string caption, Func<bool> isOn, Action<bool> changed)
    {
        var row = AddRow(caption);
        var group = row.Add<ToggleGroup>();
        Add(row.Toggle("开", group, cells: 2), isOn, changed);
        // Shows the inverse of the setting: when it is false, 开 is off and 关 is on. The handler is
        // empty because the shared group ties both toggles together, and the change of 开 to false
        // writes the setting.
        Add(row.Toggle("关", group, cells: 2), () => !isOn(), static _ => { });
    }

    static void OnBoneLimitTogChange(bool isOn)
    {
        Log.Info($"骨骼限制 {isOn}");
        OptModelIkCom.Get.UseRotateLimits = isOn;
    }

    static void OnSwitchAutoChangeContrl(bool isOn)
    {
        Log.Info($"自动切换 {isOn}");
        GlobalSettingModel.Instance.isAutoChangeCtrl = isOn;
    }

    static void OnAutoSelectChange(bool isOn)
    {
        Log.Info($"新建自动选中 {isOn}");
        GlobalSettingModel.Instance.isAutoSelect = isOn;
    }

    static void OnAutoBoxChange(bool isOn)
    {
        Log.Info($"新建自动框显 {isOn}");
        GlobalSettingModel.Instance.isAutoBox = isOn;
    }

    static void OnMagnetismTogValueChange(MagnetismType mode)
    {
        Log.Info("磁力控制：" + des[(int)mode]);
        ModelSublineCom.Get.magnetismType = mode;
    }

    void OnChangeOrientation()
    {
        orientation.Turn();
        OnHide();
    }
}
