using Tovix3;

namespace RuruzAdi;

/// <summary>Base of the menus below a light in the list of lights.</summary>
public abstract class LightMenu : Menu
{
    /// <summary>A copy of the record of the light that the light menus edit.</summary>
    public static LightNode? lightNode { get; set; }

    /// <summary>Renews <see cref="lightNode"/>, because the top bar and hosts change lights too. Null if the light is gone.</summary>
    internal static LightNode? ReadLight() => lightNode = lightNode == null ? null : LightCom.Get.GetLightNode(lightNode.Object);

    /// <summary>Like <see cref="MenuBar.Open(int, bool, Func{BaseButtonCombine[]})"/>, for a row that shows the light.</summary>
    protected static void OpenRow(int row, bool isOn, Func<LightNode, BaseButtonCombine[]?> combiners) =>
        Bottom.Open(row, isOn, () => ReadLight() is { } light ? combiners(light) : null);

    /// <summary>Changes the light's record and sends all of it.</summary>
    protected static void EditLight(Action<LightNode> edit)
    {
        if (ReadLight() is not { } light) return;
        edit(light);
        Send(Method.EditLightNode, new EditLightNode { Node = light });
    }

    /// <summary>The unused key frame button that ends a combiner.</summary>
    protected static ButtonParams KeyButton(ClickKey<string> key) => Toggle("key").Posts(key).Disabled();

    /// <summary>A combiner of a caption, a control and the key frame button.</summary>
    protected static BaseButtonCombine Setting(string caption, ButtonParams control, ClickKey<string> key) =>
        Many(Push(caption) with { hasNoEffect = control.hasNoEffect }, control, KeyButton(key));

    /// <summary>A combiner for a color, whose caption is a disabled toggle.</summary>
    protected static BaseButtonCombine ColorSetting(string caption, ButtonParams edit, ClickKey<string> key) =>
        Many(Toggle(caption).Disabled(), edit, KeyButton(key));
}
