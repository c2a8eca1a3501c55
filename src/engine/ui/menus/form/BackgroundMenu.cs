/*
 * Gives camera menus a shared set of rows: a choice between sky and fill, the settings of either,
 * and a list of skies. A subclass supplies the event keys, the camera role and the row numbers.
 * Rows take their values from the node of the current camera when they are built. Button, number
 * and color events all end in Edit, which hands the request to BMCameraInfo and then has it tell
 * the user where to look.
 */
using Tovix3;
using static Tovix3.EditCameraNode.Types;
using SkyBoxType = Tovix3.TovixSceneProfile.SkyBoxType;

namespace RuruzAdi;

/// <summary>Base of the menus that edit what a camera shows behind the scene: a sky and a gradient fill.</summary>
public abstract class BackgroundMenu : Menu
{
    /// <summary>The keys of the button that opens the menu, and of the buttons in its rows.</summary>
    protected sealed record Keys(
        ClickKey<string> Root, ClickKey<string> Choice, ClickKey<string> Setting, ClickKey<string> Sky, ValueKey<string> Value);

    readonly Keys keys;
    readonly CameraType role;

    /// <param name="role">The role by which commands name the camera.</param>
    /// <param name="choiceRow">The row that offers the sky and the fill. Their settings open in the next one.</param>
    protected BackgroundMenu(Keys keys, CameraType role, int choiceRow, int skyListRow)
    {
        this.keys = keys;
        this.role = role;
        var wasOpened = false;   // a posted choice shows no settings before that
        On(keys.Root, (isOn, _) =>
        {
            // Once true it stays true, so closing and reopening the menu does not block the
            // settings again.
            wasOpened |= isOn;
            Bottom.Open(choiceRow, isOn, () => Row(keys.Choice, Branch("HDR"), Branch("填充色")));
        });
        // Before the first opening this asks for a closed row even if the choice is on.
        On(keys.Choice, "HDR", isOn => Open(choiceRow + 1, isOn && wasOpened, SkyRow));
        On(keys.Choice, "填充色", isOn => Open(choiceRow + 1, isOn && wasOpened, FillRow));
        On(keys.Setting, "HDR开关", SetIsShowHdr);
        // The list has its own row number from the subclass, as it need not follow the settings
        // directly.
        On(keys.Setting, "选择HDR", isOn => Open(skyListRow, isOn, SkyListRow));
        On(keys.Setting, "填充色开关", isOn => Edit(new() { OperType = OperType.SetIsShowBg, OptBool = isOn }));
        // The current color is passed as a function, so it is read from the camera when the picker
        // asks for it.
        OnTap(keys.Setting, "开始颜色编辑", () => PickColor(OperType.SetBgStartColor, () => cameraNode?.BgColorStart));
        OnTap(keys.Setting, "结束颜色编辑", () => PickColor(OperType.SetBgEndColor, () => cameraNode?.BgColorEnd));
        On(keys.Value, "角度", value => Edit(new() { OperType = OperType.SetHdrAngle, OptValue = value }));
        On(keys.Value, "亮度", value => Edit(new() { OperType = OperType.SetHdrScale, OptValue = value }));
        LogClicks(keys.Sky, "OnHDRLightSubBtnClick:", onlyIfOn: true);
        On(keys.Sky, OnSkyClick);
    }

    /// <summary>The camera whose values the rows show.</summary>
    protected virtual ArchiveCamera? Camera => CameraCom.Find(role);

    /// <summary>
    /// Looked up on each use, so the rows follow when another camera takes the role. It is null
    /// without a camera.
    /// </summary>
    CameraNode? cameraNode => Camera?.cameraNode;

    /// <summary>
    /// A subclass can override this to change how the angle and brightness inputs start. The other
    /// buttons ignore it.
    /// </summary>
    protected virtual ButtonState ValueState => ButtonState.Enable;

    /// <summary>
    /// The prefix has to differ between menus to keep their key names apart. With "A_" the setting
    /// key is named "A_menuBtnKey".
    /// </summary>
    protected static Keys KeysWithPrefix(ClickKey<string> root, string prefix) =>
        new(root, new(prefix + "subBtnKey"), new(prefix + "menuBtnKey"), new(prefix + "hdrSelectKey"), new(prefix + "valueKey"));

    protected void SetIsShowHdr(bool isOn) => Edit(new() { OperType = OperType.SetIsShowHdr, OptBool = isOn });

    /// <summary>"None", followed by the built-in skies.</summary>
    protected ButtonParams[] SkyListRow(CameraNode node)
    {
        // A camera without a sky name has "None" highlighted, so the list shows a current choice
        // in that case too.
        var current = node.HdrName == "" ? nameof(SkyBoxType.None) : node.HdrName;
        var names = Enum.GetNames<SkyBoxType>().Where(static name => name != nameof(SkyBoxType.Custom));
        return Row(keys.Sky, names.Select(name => Choice(name, name == current)));
    }

    /// <summary>
    /// The node is fetched when the row is built, not when the button is clicked. Without a camera
    /// the row gets no content.
    /// </summary>
    protected void Open(int row, bool isOn, Func<CameraNode, ButtonParams[]> buttons) =>
        Bottom.Open(row, isOn, () => cameraNode is { } node ? buttons(node) : null);

    /// <summary>
    /// Both this row and FillRow label their switch "开关" and post the same key, so each passes its
    /// own parameter. Posting the label would make the two switches indistinguishable.
    /// </summary>
    ButtonParams[] SkyRow(CameraNode node) =>
    [
        Toggle("开关", node.IsShowHdr).Posts(keys.Setting, "HDR开关"),
        Toggle("选择").Posts(keys.Setting, "选择HDR"),
        .. Labelled("角度", Value(node.HdrAngle, keys.Value, "角度") with { beginState = ValueState }),
        .. Labelled("亮度", Value(node.HdrScale, keys.Value, "亮度") with { beginState = ValueState }),
    ];

    ButtonParams[] FillRow(CameraNode node) =>
    [
        Toggle("开关", node.IsShowBg).Posts(keys.Setting, "填充色开关"),
        .. Labelled("开始颜色", Push("编辑").Posts(keys.Setting, "开始颜色编辑")),
        .. Labelled("结束颜色", Push("编辑").Posts(keys.Setting, "结束颜色编辑")),
    ];

    /// <summary>
    /// The outer two buttons are disabled and only frame the one that works.
    /// </summary>
    static ButtonParams[] Labelled(string label, ButtonParams button) => [Toggle(label).Disabled(), button, Toggle("Key").Disabled()];

    void OnSkyClick(bool isOn, string name)
    {
        // Only exact names from SkyBoxType are sent. Switching a sky off sends nothing, since the
        // next choice replaces it.
        if (isOn && Enum.IsDefined(typeof(SkyBoxType), name)) Edit(new() { OperType = OperType.SetHdrName, OptStr = name });
    }

    /// <summary>
    /// Opens the picker on every tap, as these buttons have no off state. Each color it reports
    /// becomes one edit.
    /// </summary>
    void PickColor(OperType operation, Func<Color256?> current) =>
        ColorPick.Show(true, current, color => Edit(new() { OperType = operation, OptColor = color }));

    void Edit(EditCameraNode request)
    {
        // The camera is read once, so the edit and the hint concern the same one. Without a camera
        // the request is dropped.
        if (Camera is not { } camera) return;
        BMCameraInfo.Edit(camera, role, request);
        BMCameraInfo.TellWhereToSee(camera.cameraIndex);
    }
}
