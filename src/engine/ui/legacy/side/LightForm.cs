/*
 * Builds the shared light controls and keeps them in step with one light, curNode. A derived panel
 * calls AddControls and decides in OnSelectLight what to do with a light that is announced.
 * ShowLight copies the light into the controls silently, while the user's changes go the other way
 * through Edit, which also reports them. The Setting records describe each slider, so the same
 * code converts between positions and values for all of them.
 */
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using static RuruzAdi.PanelTools;

namespace RuruzAdi;

/// <summary>The controls that both light panels have. They change the shown light in place, not through commands.</summary>
public abstract class LightForm : BaseView
{
    /// <summary>A slider. Its positions, 0 to <paramref name="Travel"/>, stand for the values from Min to Max.</summary>
    private protected sealed record Setting(
        string Caption, Func<Light, float> Read, Action<Light, float> Write, float Min, Func<LightKind, float> Max,
        Func<LightKind, bool>? AppliesTo = null, bool IsAngle = false, float Travel = 100);

    /// <summary>
    /// The upper end depends on the kind of light, so one slider position can stand for different
    /// intensities on different kinds.
    /// </summary>
    private protected static readonly Setting Intensity = new("强度", static light => light.Intensity,
        static (light, value) => light.Intensity = value, 0, LightRanges.MaxIntensity);
    private protected static readonly Setting Range = new("范围", static light => light.Range,
        static (light, value) => light.Range = value, 0, static _ => LightRanges.MaxRange, static kind => kind != LightKind.Directional);
    private protected static readonly Setting InnerAngle = new("内角", static light => light.InnerAngle,
        static (light, value) => light.InnerAngle = value, LightRanges.MinInnerAngle,
        static _ => LightRanges.MaxInnerAngle, static kind => kind == LightKind.Spot, IsAngle: true);
    private protected static readonly Setting OuterAngle = new("外角", static light => light.OuterAngle,
        static (light, value) => light.OuterAngle = value, 0,
        static _ => LightRanges.MaxOuterAngle, static kind => kind == LightKind.Spot, IsAngle: true);
    private protected static readonly Setting CookieSize = new("剪影大小", static light => light.CookieSize,
        static (light, value) => light.CookieSize = value, 0,
        static _ => LightRanges.MaxCookieSize, static kind => kind == LightKind.Directional);
    /// <summary>
    /// With a travel of 1 the position is the value itself, and AddControls gives the number two
    /// decimals.
    /// </summary>
    private protected static readonly Setting ShadowStrength = new("阴影强度", static light => light.ShadowStrength,
        static (light, value) => light.ShadowStrength = value, 0, static _ => 1, Travel: 1);

    // Indexed by LightShadows.
    static readonly string[] shadowCaptions = ["无阴影", "硬阴影", "软阴影"];

    readonly List<(Setting Setting, SliderRow Row)> sliders = [];
    /// <summary>What the user has set on the shown light. The numbers beside these sliders are their positions.</summary>
    readonly Dictionary<Setting, float> edited = [];
    Toggle activeTog = null!;
    Image colorImg = null!;
    Toggle cookieTog = null!;
    Image cookieRaw = null!;
    Toggle[] shadowTogs = [];

    /// <summary>The light that is shown; null once it has been deleted.</summary>
    public ArchiveLight? curNode { get => field.Alive() ? field : null; private set; }

    protected override void BindEvent()
    {
        // Both events are ignored while the panel is off, so it does not pick up lights or
        // textures meant for another panel.
        this.Listen(LIGHT_EVENT.UPDATE_LIGHT_UI, light =>
        {
            if (IsOn) OnSelectLight(light);
        });
        this.Listen(UIEvent.ON_GET_TEXTURE, texture =>
        {
            if (IsOn) OnGetTexture(texture);
        });
    }

    protected override void TurnedOff() => VerticalLayoutView.SetHide();

    protected override void UpdateView()
    {
        if (curNode is { } light) ShowLight(light);
    }

    protected abstract void OnSelectLight(ArchiveLight light);

    /// <param name="isEditable">If false, the sliders, the cookie and the shadow type are only displayed.</param>
    private protected void AddControls(RectNode column, bool isEditable, params Setting[] settings)
    {
        column.ToolRow(
            Button("新建聚光", static () => OnNewBtnClick(TXLightType.Spot)),
            Button("新建平行光", static () => OnNewBtnClick(TXLightType.Directional)),
            Button("新建点光", static () => OnNewBtnClick(TXLightType.Point)),
            Button("复制", OnCopyBtnClick),
            Button("删除", OnDeleteBtnClick),
            row => activeTog = row.Toggle("开关"));
        // The toggle is created by the last lambda above, so ToolRow has to have run it by now.
        activeTog.Changed += OnActiveTogChange;

        var looks = column.Row();
        colorImg = looks.Swatch(Look.White, OnColorBtnClick);
        cookieTog = looks.Toggle("剪影");
        cookieRaw = looks.New("cookieRaw").Fix(Grid.Cell, Grid.Cell).AddImage(Look.Black, Look.Corner);
        var shadows = looks.Add<ToggleGroup>();
        // The order must stay that of LightShadows, because ShowLight uses the enum as an index
        // and OnShadownTogChange casts the index back.
        shadowTogs = [.. shadowCaptions.Select(caption => looks.Toggle(caption, shadows))];
        foreach (var toggle in shadowTogs) toggle.Changed += _ => OnShadownTogChange();
        cookieTog.Changed += OnCookieTogChange;

        foreach (var setting in settings)
        {
            var row = new SliderRow(column, setting.Caption, setting.Travel, digits: setting.Travel == 1 ? 2 : 0);
            row.Changed += position => OnSliderChange(setting, row, position);
            sliders.Add((setting, row));
        }
        // The on/off switch, the colour and the buttons stay usable in a read-only form.
        if (isEditable) return;
        Control[] values = [cookieTog, .. shadowTogs, .. sliders.Select(static slider => slider.Row.mainSlider)];
        foreach (var control in values) MakeReadOnly(control);
    }

    // Not Kit.Disable, which makes the value unreadable.
    static void MakeReadOnly(Control control)
    {
        control.Interactable = false;
        control.Object.Below<Label>(hidden: true)?.Color = Look.White with { W = 0.5f };
        (control as Slider)?.Knob?.Get<Image>()?.Color = Look.Lit;
    }

    /// <summary>Fills the controls from the light without changing it.</summary>
    protected void ShowLight(ArchiveLight node)
    {
        var light = node.thisLight;
        // Without a texture on offer, the switch stays on until one arrives.
        var isCookieAwaited = node == curNode && cookieTog.IsOn && cookieRaw.Texture == null;
        // Has to be compared before curNode is replaced. What was set on one light says nothing
        // about the sliders of the next.
        if (node != curNode) edited.Clear();
        curNode = node;
        activeTog.SetSilently(light.Enabled);
        colorImg.Color = light.Color with { W = 1 };
        shadowTogs[(int)light.Shadows].SetSilently(true);
        cookieTog.SetSilently(isCookieAwaited || light.Cookie != null);
        // If the light has no cookie, the last texture stays on offer and can be switched on for
        // this light.
        if (light.Cookie is { } cookie) OfferCookie(cookie);
        foreach (var (setting, row) in sliders)
        {
            var value = setting.Read(light);
            row.Object.Active = setting.AppliesTo?.Invoke(light.Kind) ?? true;
            // Leaves a slider alone while the light still has the value the user gave it, so the
            // number stays a position. Suppose the maximum is 8 and the user drags to 50: the
            // light gets 4 and the number stays 50. If something else then sets 6, the slider
            // moves to 75 and the number shows 6.
            if (edited.TryGetValue(setting, out var own) && own == value) continue;
            // The inverse of the interpolation in OnSliderChange.
            row.mainSlider.SetSilently((value - setting.Min) / (setting.Max(light.Kind) - setting.Min) * setting.Travel);
            row.ShowNumber(value);
        }
    }

    void OnSliderChange(Setting setting, SliderRow row, float position)
    {
        if (curNode?.thisLight is not { } light) return;
        // With a minimum of 0 and a maximum of 8, position 25 of 100 gives 2.
        var value = float.Lerp(setting.Min, setting.Max(light.Kind), position / setting.Travel);
        // Recorded before the write, so that a later ShowLight can tell the user's own value from
        // a change made elsewhere. If the light holds a different value by then, the slider is set
        // from the light.
        edited[setting] = value;
        Edit(shown => setting.Write(shown, value));
        // Angles show the value instead of the position, so the user reads the angle itself.
        if (setting.IsAngle) row.ShowNumber(value);
    }

    public static void OnNewBtnClick(TXLightType type)
    {
        Log.Info($"新建{(int)type}");
        // The toolbar offers this type as well, but the click only leads to a tip.
        if (type == TXLightType.Directional) EventManager.Tips("不能新建平行光");
        else LightCom.Get.CreateLightObj(type);
    }

    public void OnCopyBtnClick() => UnlessDefaultLight("复制", static light => LightCom.Get.CopyLight(light.lightIndex));
    public void OnDeleteBtnClick() => UnlessDefaultLight("删除", static light => LightCom.Get.DeleteLight(light.Object.Name));

    void UnlessDefaultLight(string verb, Action<ArchiveLight> act)
    {
        if (curNode is not { } light) return;
        EventManager.Tips(verb);
        // Both conditions must hold: the directional light with index 0 is protected, while a spot
        // light with index 0 can be copied or deleted. The action's tip appears before the
        // refusal.
        if (light is { lightIndex: 0, thisLight.Kind: LightKind.Directional }) EventManager.Tips($"不能{verb}平行光");
        else act(light);
    }

    public void OnActiveTogChange(bool isOn)
    {
        Log.Info($"灯光开关{isOn}");
        Edit(light => light.Enabled = isOn);
    }

    public void OnColorBtnClick()
    {
        Log.Info("颜色设置");
        PickColor(colorImg, color => Edit(light => light.Color = color));
    }

    public void OnGetTexture(Texture texture)
    {
        OfferCookie(texture);
        // Also completes a switch that was turned on before any texture was there.
        if (cookieTog.IsOn) Edit(light => light.Cookie = texture);
    }

    void OfferCookie(Texture texture)
    {
        cookieRaw.Texture = texture;
        // The image starts out black, which would tint the texture; white shows its own colours.
        cookieRaw.Color = Look.White;
    }

    void OnCookieTogChange(bool isOn)
    {
        // Without a texture the light is left as it is, and OnGetTexture applies one when it
        // arrives.
        if (cookieRaw.Texture is { } cookie) Edit(light => light.Cookie = isOn ? cookie : null);
    }

    void OnShadownTogChange()
    {
        var chosen = Array.FindIndex(shadowTogs, static toggle => toggle.IsOn);
        // The index is -1 while no toggle is on; the light then keeps its shadow type.
        if (chosen >= 0) Edit(light => light.Shadows = (LightShadows)chosen);
    }

    void Edit(Action<Light> change)
    {
        // The common path of the user's changes to the light. With no light shown, or once it has
        // been deleted, nothing is changed or reported.
        if (curNode is not { } node) return;
        change(node.thisLight);
        EngineChangeCom.Get.Report();
    }
}
