/*
 * Builds sample groups of menu buttons that show various button types and combined widgets in
 * several states. Register hands two builder methods to the gallery, and each fills the plate it
 * is given through ButtonGroup.Create, one call per group. The records name no event of their own.
 */
using Tovix.Platform;

namespace RuruzAdi;

/// <summary>The gallery's plates for menu rows.</summary>
static class MenuPlates
{
    public static void Register() => Gallery.Plates.AddRange([Buttons, Combined]);

    static void Buttons(RectNode plate)
    {
        // The state is given explicitly because a record's default is ButtonState.None, which
        // CommonButton.Init would pass on to the behaviour as it is.
        static ButtonParams[] Row(ButtonType type, params string[] names) => [.. names.Select(n => new ButtonParams(n, type, ButtonState.UnSelected))];

        ButtonGroup.Create(plate,
        [
            .. Row(ButtonType.ExtendToggle, "添加角色", "添加道具") , new("灯光", ButtonType.ExtendToggle, ButtonState.Selected), new("全局着色", ButtonType.ExtendToggle, ButtonState.Disable),
            .. Row(ButtonType.SingleButton, "删除", "打组"), new("复制", ButtonType.SingleButton, ButtonState.Disable),
            .. Row(ButtonType.SmallButton, "导入"), .. Row(ButtonType.SingleToggle, "解锁/锁定"), new("隐藏/显示", ButtonType.SingleToggle, ButtonState.Selected),
        ], 0);
        // Names with slashes carry numbers: "0.5/0/1" starts at 0.5 and runs from 0 to 1, while
        // "0/0/1" starts at 0 and switches between 0 and 1. The name "." makes an invisible spacer
        // that takes no presses. Only one of the three group toggles starts selected, since at
        // most one in a row may be on.
        ButtonGroup.Create(plate,
        [
            new("50", ButtonType.ValueButton, ButtonState.Enable), new("20", ButtonType.ValueButton, ButtonState.Disable),
            new("0.5/0/1", ButtonType.InputButton, ButtonState.Enable), new("20", ButtonType.InputButton, ButtonState.Enable), new("0/0/1", ButtonType.SwitchButton, ButtonState.Enable),
            new(".", ButtonType.EmptyButton), .. Row(ButtonType.GroupToggle, "低", "中"), new("高", ButtonType.GroupToggle, ButtonState.Selected),
        ], 0);
    }

    static void Combined(RectNode plate)
    {
        static ButtonParams Choice(string name, ButtonState state = ButtonState.UnSelected) => new(name, ButtonType.GroupToggle, state);
        static ButtonParams Value(string name) => new(name, ButtonType.ValueButton, ButtonState.Enable);

        ButtonGroup.Create(plate,
        [
            TripleButton.Create("位置", 0, [Value("10"), Value("20"), Value("30")]),
            GroupButton.Create("坐标", [Choice("全局", ButtonState.Selected), Choice("局部")]),
            ManyButton.Create([Choice("左"), Choice("中", ButtonState.Selected), Choice("右")]),
        ], 0);
        ButtonGroup.Create(plate,
        [
            TextField.Create("三点灯光"),
            BindingButton.Create(0, new("绑定", ButtonType.SingleButton, ButtonState.Enable), new("解绑", ButtonType.SingleButton, ButtonState.Enable), "Camera_0001"),
            TextField.Create("Camera"),
        ], 0);
        ButtonGroup.Create(plate, [TextArea.Create("描述", "黄昏，海边，穿红裙的女孩回头微笑", new("发送", ButtonType.SingleButton, ButtonState.Enable), true)], 0);
    }
}
