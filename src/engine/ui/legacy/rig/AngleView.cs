/*
 * Edits the limit records in place through a list of bones and a column with two switches and a
 * slider for each limit. A click on a row posts ON_SELECT_ANGLE_ITEM, and Refresh then makes that
 * record the current one, copies its limits to history and reveals the sliders. A moved slider
 * writes straight into the record, and OnCancel writes the copied values back. The Limits table
 * drives the building, reading, writing and copying, so a limit added there gets its slider and
 * its place in history without further code.
 */
using System.Globalization;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Edits the joint limit table that all figures share. The edits last until the next scene is loaded.</summary>
public sealed class AngleView : BaseView
{
    const int ListCells = 3;
    const int EditorCells = 6;
    const float MaxDegrees = 180;

    /// <summary>A bone has been chosen: its record and its caption.</summary>
    public static readonly EventKey<BoneLimitInfo, string> ON_SELECT_ANGLE_ITEM = new();

    /// <summary>
    /// One editable limit with the accessors for its field. Only the lower end of the range is
    /// stored, because MaxDegrees is the upper end for all of them.
    /// </summary>
    sealed record Limit(string Name, float Min, Func<BoneLimitInfo, float> Get, Action<BoneLimitInfo, float> Set);

    // A hinge has its minimum and maximum in the first two, and again in the next two. Both can be negative.
    static readonly Limit[] Limits =
    [
        new("upLimit", -MaxDegrees, static info => info.upLimit, static (info, degrees) => info.upLimit = degrees),
        new("leftLimit", -MaxDegrees, static info => info.leftLimit, static (info, degrees) => info.leftLimit = degrees),
        new("downLimit", -MaxDegrees, static info => info.downLimit, static (info, degrees) => info.downLimit = degrees),
        new("rightLimit", -MaxDegrees, static info => info.rightLimit, static (info, degrees) => info.rightLimit = degrees),
        new("twistLimit", 0, static info => info.twistLimit, static (info, degrees) => info.twistLimit = degrees),
    ];

    readonly List<(Limit Limit, Slider Slider, Label Value)> sliders = [];
    /// <summary>The limits of <see cref="angle"/> when it was chosen.</summary>
    float[] history = [];
    /// <summary>
    /// Null from OnShow until a row is clicked. Whatever writes to the record has to test it first.
    /// </summary>
    BoneLimitInfo? angle;
    Label title = null!;
    RecyclingList list = null!;
    RectNode sliderPtr = null!;
    Switch isLimitSwitch = null!;
    Switch isAutoChangeCtrlTog = null!;

    static AngleView() => LegacyWindow.Register<AngleView>();

    protected override void BindEvent() => this.Listen(ON_SELECT_ANGLE_ITEM, Refresh);

    protected override void Init()
    {
        rect.Title("关节限制", ListCells + EditorCells, rect);
        var columns = rect.Row();
        columns.Get<Stack>()!.Align = StackAlign.End;
        list = columns.List(ListCells, lines: 11, AngleCell.Build);
        // Passes the current choice at each fill, so a row that is reused for another bone gets
        // the right highlight.
        list.Fill = (row, index) => row.Get<AngleCell>()!.onUpdateItem(index, angle);

        var editor = columns.Row(column: true);
        isLimitSwitch = editor.SwitchLine("旋转限制", EditorCells);
        isLimitSwitch.Changed += static isOn => OptModelIkCom.Get.UseRotateLimits = isOn;
        isAutoChangeCtrlTog = editor.SwitchLine("自动切换操作轴", EditorCells);
        isAutoChangeCtrlTog.Changed += OnSwitchAutoChangeContrl;
        title = editor.Line("", EditorCells);
        sliderPtr = editor.Row(column: true);
        foreach (var limit in Limits) AddSlider(limit);
        var buttons = sliderPtr.Row();
        buttons.Button("确认", EditorCells / 2).Clicked += OnConfirm;
        buttons.Button("取消", EditorCells / 2).Clicked += OnCancel;
    }

    static void OnSwitchAutoChangeContrl(bool isOn) => GlobalSettingModel.Instance.isAutoChangeCtrl = isOn;

    void AddSlider(Limit limit)
    {
        var row = sliderPtr.Row();
        row.Line(limit.Name, cells: 2);
        var slider = row.Slider(cells: 3).Slim();
        slider.Max = MaxDegrees;
        slider.Min = limit.Min;
        // Attached after the range is set, so that setting up the slider cannot reach OnSlider,
        // which logs an error while no bone is chosen.
        slider.Changed += degrees => OnSlider(limit, degrees);
        sliders.Add((limit, slider, row.Line("", cells: 1, Align.Middle)));
    }

    public override void OnShow()
    {
        base.OnShow();
        EventManager.Post(UIEvent.CLOSE_ALL_TOGGLE);
        // The choice is cleared before the list gets its rows, so none of them starts highlighted.
        angle = null;
        title.Text = "";
        // Hides the confirm and cancel buttons too, since their row lies in the same column. The
        // two switches stay usable without a bone.
        sliderPtr.Object.Active = false;
        list.Count = LimitJointAngle.GetBoneLimitInfo().Count;
    }

    protected override void UpdateView()
    {
        isLimitSwitch.SetSilently(OptModelIkCom.Get.UseRotateLimits);
        isAutoChangeCtrlTog.SetSilently(GlobalSettingModel.Instance.isAutoChangeCtrl);
    }

    public override void OnHide()
    {
        base.OnHide();
        list.Count = 0;
    }

    void Refresh(BoneLimitInfo info, string caption)
    {
        angle = info;
        // Values are kept in the order of Limits, because OnCancel pairs the two by position:
        // limits of 30, 20, -10, -5 and 15 are stored as exactly that sequence. Clicking the same
        // bone again takes a new copy, including edits made since.
        history = [.. Limits.Select(limit => limit.Get(info))];
        title.Text = caption;
        sliderPtr.Object.Active = true;
        ShowLimits(info);
        // Fills the rows again, so that the highlight moves from the former bone to this one.
        list.Refresh();
    }

    void ShowLimits(BoneLimitInfo info)
    {
        foreach (var (limit, slider, value) in sliders)
        {
            slider.SetSilently(limit.Get(info));
            // Rounds the caption only: 12.6 is shown as 13° while the record keeps 12.6.
            value.Text = limit.Get(info).ToString("0°", CultureInfo.InvariantCulture);
        }
    }

    void OnSlider(Limit limit, float degrees)
    {
        if (angle == null)
        {
            LogTools.LogError("配置为空 ");
            return;
        }
        limit.Set(angle, degrees);
        // Rereads every limit from the record, so that the caption beside the moved slider follows
        // as well.
        ShowLimits(angle);
    }

    public void OnConfirm()
    {
        if (angle == null) return;
        // Takes the values from the sliders and leaves history alone.
        foreach (var (limit, slider, _) in sliders) limit.Set(angle, slider.Value);
    }

    /// <summary>Restores the limits that the bone had when it was chosen, even after they were confirmed.</summary>
    public void OnCancel()
    {
        if (angle == null) return;
        foreach (var (limit, degrees) in Limits.Zip(history)) limit.Set(angle, degrees);
        ShowLimits(angle);
    }
}
