using ColorUiTools;
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The gallery panels that show the menu rows and colour controls.</summary>
static class MenuPlates
{
    static readonly EventKey<int> Number = new("GALLERY_NUMBER");
    static readonly EventKey<string> Text = new("GALLERY_TEXT");

    public static void Register() => Gallery.Plates.AddRange([Buttons, Combined, Picker, Board]);

    static void Buttons(RectNode plate)
    {
        static ButtonParams[] All(ButtonType type, params string[] names) =>
            [.. names.Select(n => new ButtonParams(n, type, ButtonState.UnSelected))];
        static ButtonParams Value(string name, ButtonType type, ButtonState state = ButtonState.Enable) =>
            new(name, type, state, newEvent: type == ButtonType.ValueButton ? Number : Text);

        ButtonGroup.Create(plate,
        [
            .. All(ButtonType.ExtendToggle, "添加角色", "添加道具"),
            new("灯光", ButtonType.ExtendToggle, ButtonState.Selected),
            new("全局着色", ButtonType.ExtendToggle, ButtonState.Disable),
            .. All(ButtonType.SingleButton, "删除", "打组"),
            new("复制", ButtonType.SingleButton, ButtonState.Disable),
            .. All(ButtonType.SmallButton, "导入"),
            .. All(ButtonType.SingleToggle, "解锁/锁定"),
            new("隐藏/显示", ButtonType.SingleToggle, ButtonState.Selected),
            .. All(ButtonType.GroupToggle, "开/关", "中"),
        ], 0);
        var last = TextField.Create("拖动数值");
        ButtonGroup.Create(plate,
        [
            ManyButton.Create(
            [
                Value("50", ButtonType.ValueButton),
                Value("20", ButtonType.ValueButton, ButtonState.Disable),
                Value("0.5/0/1", ButtonType.InputButton),
                Value("20", ButtonType.InputButton),
                Value("0/0/1", ButtonType.SwitchButton),
            ]),
            last,
            GroupButton.Create("画质",
            [
                .. All(ButtonType.GroupToggle, "低", "中"),
                new("高", ButtonType.GroupToggle, ButtonState.Selected),
                .. All(ButtonType.GroupToggle, "原"),
            ]),
        ], 0);
        last.Listen(Number, (int value) => last.SetText($"数值 {value}"));
        last.Listen(Text, (string value) => last.SetText($"数值 {value}"));
    }

    static void Combined(RectNode plate)
    {
        static ButtonParams Choice(string name, ButtonState state = ButtonState.UnSelected) => new(name, ButtonType.GroupToggle, state);
        static ButtonParams Value(string name) => new(name, ButtonType.ValueButton, ButtonState.Enable);
        static ButtonParams Push(string name) => new(name, ButtonType.SingleButton, ButtonState.Enable);

        ButtonGroup.Create(plate,
        [
            TripleButton.Create("位置", 0, [Value("10"), Value("20"), Value("30")]),
            TripleButton.Create("旋转", 0, [Value("0"), Value("90"), Value("45")]),
            GroupButton.Create("坐标", [Choice("全局", ButtonState.Selected), Choice("局部"), Choice("视图")]),
        ], 0);
        ButtonGroup.Create(plate,
        [
            TextField.Create("三点灯光"),
            BindingButton.Create(0, Push("绑定"), Push("解绑"), "Camera_0001"),
            TextField.Create("对齐"),
            ManyButton.Create([Choice("左"), Choice("中", ButtonState.Selected), Choice("右"), Choice("上")]),
        ], 0);
        ButtonGroup.Create(plate,
        [
            TextArea.Create("描述", "黄昏，海边，穿红裙的女孩回头微笑", Push("发送"), true),
            ManyButton.Create([Push("上传"), Push("下载"), Push("收藏")]),
        ], 0);
    }

    static void Picker(RectNode plate) => TovixColorPicker.Make(plate).Color = new(1, 0.5f, 0.25f, 1);

    static void Board(RectNode plate)
    {
        plate.Get<Image>()!.Enabled = false;   // The board has its own background.
        plate.Get<Stack>()!.Padding = 0;
        ColorBoard.Create(plate, Look.Violet, static _ => { });
    }
}
