using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>The row that edits a camera's mask. The camera menu and the assist tools each have one.</summary>
sealed class MaskRow : Menu
{
    const string Orientation = "横向/纵向";

    /// <summary>A mask of any shape is shown as the widest preset whose lower bound its aspect ratio exceeds.</summary>
    static readonly (string Label, int Long, int Short, double LowerBound)[] presets =
    [
        ("正方形", 1, 1, double.MinValue),
        ("16:9", 16, 9, 1.7),
        ("5:4", 5, 4, 1.2),
        ("7:5", 7, 5, 1.35),
        ("4:3", 4, 3, 1.3),
    ];

    readonly int row;
    readonly ClickKey<string> key;
    readonly ValueKey<string> valueKey;
    readonly Func<ArchiveCamera?> camera;

    /// <summary>The camera whose mask the user has turned upright. A square mask cannot hold that choice.</summary>
    ArchiveCamera? uprightCamera;

    /// <summary>Whether the view shows the mask that is edited, which may be that of another camera.</summary>
    bool isShown;

    public MaskRow(int row, ClickKey<string> key, ValueKey<string> valueKey, Func<ArchiveCamera?> camera)
    {
        this.row = row;
        this.key = key;
        this.valueKey = valueKey;
        this.camera = camera;
        On(key, "开关", isOn => Change(mask => mask.IsOn = isOn));
        On(valueKey, "透明度", opacity => Change(mask => mask.Opacity = opacity));
        On(key, Orientation, SetOrientation);
        foreach (var (label, longSide, shortSide, _) in presets)
            On(key, label, _ => Change(mask => SetShape(mask, longSide, shortSide, IsUpright(mask))));
        Bottom.OnClosed(row, OnClosed);
    }

    /// <summary>The look of the on/off switch; null for the default.</summary>
    public ButtonView[]? SwitchLooks { get; init; }

    public void Open(bool isOn) => Bottom.Open(row, isOn, Content);

    BaseButtonCombine[]? Content()
    {
        if (camera()?.Mask is not { } mask) return null;
        var ratio = (float)Math.Max(mask.W, mask.H) / Math.Max(1, Math.Min(mask.W, mask.H));
        var current = presets.Where(preset => ratio > preset.LowerBound).MaxBy(static preset => preset.LowerBound);
        return
        [
            Many(Toggle("关/开", mask.IsOn).Posts(key, "开关") with { buttonViews = SwitchLooks }),
            Titled("透明度", Value(mask.Opacity, valueKey, "透明度")),
            Many(Toggle(Orientation, IsUpright(mask)).Posts(key)),
            Titled("单选", Row(key, presets.Select(preset => Choice(preset.Label, preset == current)))),
        ];
    }

    bool IsUpright(CameraHollowOutMask mask) => mask.W == mask.H ? camera() == uprightCamera : mask.W < mask.H;

    void SetOrientation(bool isUpright)
    {
        uprightCamera = isUpright ? camera() : null;
        Change(mask => SetShape(mask, Math.Max(mask.W, mask.H), Math.Min(mask.W, mask.H), isUpright));
    }

    static void SetShape(CameraHollowOutMask mask, int longSide, int shortSide, bool isUpright)
    {
        mask.W = isUpright ? shortSide : longSide;
        mask.H = isUpright ? longSide : shortSide;
    }

    void Change(Action<CameraHollowOutMask> change)
    {
        if (camera()?.Mask is not { } mask) return;
        change(mask);
        Send(Method.SetCameraHollowOutMask, mask);
        isShown = true;
    }

    void OnClosed()
    {
        if (isShown) Loop.Post(CameraCom.Get.ShowOwnMask);   // the click that closes the row may also send a typed number
        isShown = false;
    }
}
