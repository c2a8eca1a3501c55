/*
 * Requests the material data of the selected figure when a source is clicked, then leads from the
 * profile list in row 2 through use or edit in row 3 to the scope in row 4 and the settings in the
 * rows after it. The rows read their values from MaterialCom through Profiles, Parts and
 * FindMaterialKeys, and this class keeps only what was chosen. Each change leaves as a
 * MaterialOperation that names the profile, the part and one setting. The edit lasts until row 1
 * closes.
 */
using Tovix3;

namespace RuruzAdi;

/// <summary>Lists the material profiles of the selected figure, applies one, and edits one part or all parts of it.</summary>
public sealed class BottomMenuMaterialInfo : Menu
{
    // A parameter that stands for an entry of a list is the entry's name with one of these prefixes.
    const string ProfilePrefix = "自带_";
    const string PartPrefix = "局部/";
    const string AttributePrefix = "属性_";
    const string TexturePrefix = "tex_";
    const string OwnTexture = "原贴图";

    public static readonly ClickKey<string> evtKey = new("BOTTOMMENU_MATERIAL_EVENT");
    static readonly ClickKey<string> subEvtKey = new("BOTTOMMENU_MATERIAL_SUB_EVENT");
    static readonly ClickKey<string> thirdEvtKey = new("BOTTOMMENU_MATERIAL_THIRD_EVENT");
    static readonly NumberKey<string> valueKey = new("BOTTOMMENU_MATERIAL_VALUE");

    /// <summary>
    /// The numeric settings that AttributeRow offers if the shown part has them. Their input runs
    /// from 0 to 1.
    /// </summary>
    static readonly string[] Attributes = [MaterialKeys.Metallic, MaterialKeys.Smoothness];

    string curProfile = "";
    /// <summary>The part that was chosen last.</summary>
    string curPart = "";
    /// <summary>Whether all parts are edited together.</summary>
    bool isAll;
    /// <summary>
    /// Set only when a figure was selected at the start. It keeps EndEdit and CloseProfiles from
    /// acting when no edit was begun here.
    /// </summary>
    bool isEditing;

    public BottomMenuMaterialInfo()
    {
        LogClicks(evtKey);
        LogClicks(subEvtKey);
        LogClicks(thirdEvtKey);

        foreach (var source in (string[])["随机", "自带", "已购", "自制"]) On(evtKey, source, _ => BeginEdit());
        On(evtKey, "自带", static isOn => Bottom.Open(2, isOn, ProfileRow));
        OnEntry(evtKey, ProfilePrefix, OnMaterialBtnClick);

        // Names no part, whatever curPart holds, because a profile is put on as a whole.
        On(subEvtKey, "使用", _ => Send(new() { Key = MaterialKeys.Profile }, part: ""));
        On(subEvtKey, "编辑", OnEditClick);
        On(subEvtKey, "整体材质", isOn => OnPartBtnClick(isOn, part: ""));
        On(subEvtKey, "局部材质", isOn => Bottom.Open(5, isOn, PartRow));
        OnEntry(subEvtKey, PartPrefix, OnPartBtnClick);

        On(thirdEvtKey, "贴图", static isOn => Bottom.Open(6, isOn, TextureToolsRow));
        On(thirdEvtKey, "填充色", OnColorClick);
        On(thirdEvtKey, "操作UV", isOn => Bottom.Open(7, isOn, UvRow));
        On(thirdEvtKey, "调整色彩", PickColor);
        On(thirdEvtKey, "贴图选择", isOn => Bottom.Open(7, isOn, TextureRow));
        // The setting carries no text value, which sets it apart from a chosen texture and from
        // NoTexture.
        OnTap(thirdEvtKey, OwnTexture, () => SendSetting(new() { Key = MaterialKeys.Texture }));
        OnEntry(thirdEvtKey, TexturePrefix, OnTextureClick);
        OnEntry(thirdEvtKey, AttributePrefix, (isOn, key) => Bottom.Open(6, isOn, () => [Input(key, max: 1)]));
        // One handler serves the attributes and the UV values, because each input posts its
        // material key along with the number.
        On(valueKey, (value, key) => SendSetting(new() { Key = key, FloatValue = value }));

        Bottom.OnClosed(1, EndEdit);
        MaterialCom.Get.EditEnded += CloseProfiles;
    }

    static MaterialProfile[] Profiles => MaterialCom.Get.GetActorData() ?? [];

    /// <summary>
    /// Looks the profile up by name on each use, so new data from MaterialCom shows without a
    /// refresh here. An unknown name gives no parts.
    /// </summary>
    IEnumerable<MaterialPartData> Parts => Array.Find(Profiles, profile => profile.ProfileName == curProfile)?.PartDatas ?? [];

    /// <summary>The part whose settings are shown. Of all parts, it is the one chosen last, or else the first.</summary>
    MaterialPartData? ShownPart => Parts.FirstOrDefault(part => part.PartName == curPart) ?? (isAll ? Parts.FirstOrDefault() : null);

    /// <summary>
    /// A key can occur more than once in a part: AvailableTexture has one setting per texture. For
    /// the other keys the callers take the first. Without a shown part the result is empty.
    /// </summary>
    MaterialKeyValue[] FindMaterialKeys(string key) => [.. ShownPart?.KeyValue.Where(setting => setting.Key == key) ?? []];

    bool ContainsKey(string key) => FindMaterialKeys(key).Length > 0;

    /// <summary>
    /// Passes on only parameters with the prefix, and strips it. With PartPrefix, "局部/body" reaches
    /// the handler as "body", while the plain button "局部材质" is skipped because it lacks the slash.
    /// A new fixed label must therefore not begin with one of the prefixes.
    /// </summary>
    static void OnEntry(ClickKey<string> key, string prefix, Action<bool, string> handler) => On(key, (isOn, parameter) =>
    {
        if (parameter.StartsWith(prefix, StringComparison.Ordinal)) handler(isOn, parameter[prefix.Length..]);
    });

    void BeginEdit()
    {
        // Only the first selected object counts. If it is not a figure, no data is requested and
        // isEditing stays as it was.
        if (ObjSelectCom.Get.Selected is not [{ archiveBase: ArchiveActor actor }, ..]) return;
        isEditing = true;
        Send(Method.GetMaterialData, new GetMaterialData { Index = actor.index });
    }

    // The figure's handles are hidden during the edit, and the user needs them again after leaving this menu.
    void EndEdit()
    {
        if (isEditing) MaterialCom.Get.ForceEndEdit();
        isEditing = false;
    }

    // Without an edit there are no profiles to show.
    void CloseProfiles()
    {
        if (isEditing) Bottom.Remove(2);
    }

    void OnMaterialBtnClick(bool isOn, string profile)
    {
        // Row 3 and all later commands refer to curProfile, so it is set before the row opens and
        // kept when the button goes off.
        if (isOn) curProfile = profile;
        Bottom.Open(3, isOn, () => [Many(Row(subEvtKey, Push("使用").InUse(MaterialCom.Get.IsWorn(curProfile)), Branch("编辑")))]);
    }

    void OnEditClick(bool isOn)
    {
        // This is only a hint. The profile can be edited without being worn.
        if (isOn && !MaterialCom.Get.IsWorn(curProfile)) EventManager.Tips("角色尚未使用此材质，点击“使用”后才能看到修改");
        Bottom.Open(4, isOn, ScopeRow);
    }

    void OnPartBtnClick(bool isOn, string part)
    {
        isAll = part == "";
        // curPart survives a switch to all parts, so ShownPart goes on showing the values of that
        // part while changes go to every part.
        if (isOn && !isAll) curPart = part;
        // All parts skip the part list and use row 5. A single part was picked from the list in
        // row 5, so its settings go one row further.
        Bottom.Open(isAll ? 5 : 6, isOn, AttributeRow);
    }

    // Without its texture the part shows exactly the picked color.
    void OnColorClick(bool isOn)
    {
        if (isOn)
        {
            // Only switching on removes the texture. "调整色彩" calls PickColor directly and so keeps
            // it.
            SendSetting(new() { Key = MaterialKeys.Texture, StrValue = MaterialKeys.NoTexture });
            EventManager.Tips("填充色代替贴图，在“贴图选择”中可以换回贴图");
        }
        PickColor(isOn);
    }

    void PickColor(bool isOn) => ColorPick.Show(
        isOn,
        () => FindMaterialKeys(MaterialKeys.Color).FirstOrDefault()?.ColorValue,
        color => SendSetting(new() { Key = MaterialKeys.Color, ColorValue = color }));

    void OnTextureClick(bool isOn, string number)
    {
        // The number is the position that TextureRow gave the button, counted from 0, so "tex_2"
        // arrives as "2" and picks the third available texture. Text that is no number, or a
        // position outside the list, sends nothing. Both methods must read the same list in the
        // same order.
        if (isOn && int.TryParse(number, out var i) && FindMaterialKeys(MaterialKeys.AvailableTexture).ElementAtOrDefault(i) is { } texture)
            SendSetting(new() { Key = MaterialKeys.Texture, StrValue = texture.StrValue });
    }

    void SendSetting(MaterialKeyValue setting) => Send(setting, isAll ? "" : curPart);

    void Send(MaterialKeyValue setting, string part) =>
        Send(Method.MaterialOperation, new MaterialOperation { ProfilelName = curProfile, PartName = part, OperKeyValue = setting });

    static BaseButtonCombine[] ScopeRow() => [Many(Row(subEvtKey, Choice("整体材质"), Choice("局部材质")))];

    /// <summary>
    /// The button shows the title but posts the profile name, since curProfile is compared with
    /// names.
    /// </summary>
    static ButtonParams[]? ProfileRow() => Profiles.Length == 0 ? null :
        [.. Profiles.Select(static profile =>
            Choice(Unsplit(MaterialCom.Get.GetProfileTitle(profile.ProfileName))).Posts(evtKey, ProfilePrefix + profile.ProfileName))];

    BaseButtonCombine[] PartRow() =>
        [Titled("单选", [.. Parts.Select(static part => Radio(Unsplit(part.PartName)).Posts(subEvtKey, PartPrefix + part.PartName))])];

    BaseButtonCombine[] AttributeRow()
    {
        // Texture and color stay visible but disabled when the part lacks them.
        var surface = Titled("单选", Row(thirdEvtKey,
            Choice("贴图").Disabled(!ContainsKey(MaterialKeys.Texture)),
            Choice("填充色").Disabled(!ContainsKey(MaterialKeys.Color))));
        // Missing attributes are left out instead, and the second group appears only if one
        // remains. A part with smoothness alone gets a group of one button.
        var attributes = Attributes.Where(ContainsKey).Select(static key => Choice(key).Posts(thirdEvtKey, AttributePrefix + key));
        return attributes.Any() ? [surface, Titled("单选", [.. attributes])] : [surface];
    }

    static ButtonParams[] TextureToolsRow() => Row(thirdEvtKey, Branch("操作UV"), Branch("调整色彩"), Branch("贴图选择"));

    ButtonParams[] TextureRow()
    {
        var current = FindMaterialKeys(MaterialKeys.Texture).FirstOrDefault()?.StrValue;
        var textures = FindMaterialKeys(MaterialKeys.AvailableTexture);
        return
        [
            Choice(OwnTexture, current == "").Posts(thirdEvtKey),
            .. textures.Select((texture, i) => Choice($"{i}", texture.StrValue == current).Posts(thirdEvtKey, TexturePrefix + i)),
        ];
    }

    /// <summary>
    /// The offset accepts 0 to 1, the scale 0 to 100.
    /// </summary>
    BaseButtonCombine[] UvRow() => [UvSetting(MaterialKeys.UvOffset, max: 1), UvSetting(MaterialKeys.UvScale, max: 100)];

    /// <summary>
    /// Only the number in the middle changes anything. The buttons around it are marked as having
    /// no effect.
    /// </summary>
    BaseButtonCombine UvSetting(string key, float max) => Titled(key,
        Toggle("开/关").WithoutEffect().Posts(thirdEvtKey, key),
        Input(key, max),
        Push("Key").WithoutEffect().Posts(thirdEvtKey, key));

    /// <summary>
    /// Starts at 0 if the shown part lacks the setting. The key travels as the parameter, which
    /// tells the valueKey handler what to send.
    /// </summary>
    ButtonParams Input(string key, float max) => Number(FindMaterialKeys(key).FirstOrDefault()?.FloatValue ?? 0, 0, max, valueKey, key);
}
