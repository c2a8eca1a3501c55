/*
 * Checks that the light panel and the older light view show a light's values and write back only
 * what the user changes. Announce supplies a light and posts the update event from which the panel
 * learns what to show; the tests then move sliders or tap buttons and read the light itself. The
 * older view takes the selected light instead, so it must be selected before the view is shown.
 */
using System.Numerics;
using ColorUiTools;
using RuruzAdi;
using Tovix.Platform;
using Tovix3;
using Tovix3.Native;
using Xunit;

namespace Tovix.Tests;

public sealed class LightPanelTests : LegacyViewTest
{
    static ArchiveLight Sun => All<ArchiveLight>().First();

    /// <summary>
    /// The scene already has its directional light, which is used as it is; for other types a new
    /// light is created. The frames let the panel fill its rows.
    /// </summary>
    static ArchiveLight Announce(TXLightType type)
    {
        var light = type == TXLightType.Directional ? Sun : Node<ArchiveLight>(LightCom.Get.CreateLightObj(type));
        EventManager.Post(LIGHT_EVENT.UPDATE_LIGHT_UI, light);
        Frames(2);
        return light;
    }

    /// <summary>
    /// The slider's position is not always the light's value: intensity 50 means 2 for a
    /// directional light but 10 for a point light. The label shows the position for intensity,
    /// range and cookie size, but the resulting value for the angles.
    /// </summary>
    [Theory]
    [InlineData(TXLightType.Directional, "强度", 50, 2, "50")]
    [InlineData(TXLightType.Point, "强度", 50, 10, "50")]
    [InlineData(TXLightType.Point, "范围", 50, 4.5f, "50")]
    [InlineData(TXLightType.Spot, "内角", 0, 1, "1")]
    [InlineData(TXLightType.Spot, "外角", 100, 178, "178")]
    [InlineData(TXLightType.Directional, "剪影大小", 25, 0.5f, "25")]
    [InlineData(TXLightType.Spot, "阴影强度", 0.25f, 0.25f, "0.25")]
    public void A_slider_sets_its_value_of_the_shown_light(TXLightType type, string caption, float position, float value, string number) =>
        Run(() =>
        {
            var panel = Show<RuruzAdi.LightPanel>();
            var light = Announce(type).thisLight;
            var slider = SliderOf(panel, caption)!;
            slider.Value = position;
            Frames(2);   // The panel follows every change, also its own.
            Assert.Equal(number, NumberOf(slider));
            Assert.Equal(value, caption switch
            {
                "强度" => light.Intensity,
                "范围" => light.Range,
                "内角" => light.InnerAngle,
                "外角" => light.OuterAngle,
                "剪影大小" => light.CookieSize,
                _ => light.ShadowStrength,
            }, 1e-4f);
        });

    [Theory]
    [InlineData(TXLightType.Spot, "范围 内角 外角"), InlineData(TXLightType.Point, "范围"), InlineData(TXLightType.Directional, "剪影大小")]
    public void Showing_a_light_shows_the_rows_of_its_type_and_changes_nothing(TXLightType type, string rows) => Run(() =>
    {
        var panel = Show<RuruzAdi.LightPanel>();
        var light = Announce(type);
        light.thisLight.Intensity = 33.3f;   // Beyond the slider's end.
        light.thisLight.Shadows = LightShadows.Hard;
        EventManager.Post(LIGHT_EVENT.UPDATE_LIGHT_UI, light);
        Assert.Equal(rows.Split(' '), ((string[])["范围", "内角", "外角", "剪影大小"]).Where(row => SliderOf(panel, row) != null));
        // Had the panel written its slider back while showing the light, the intensity would have
        // been cut to the slider's end.
        Assert.Equal(33.3f, light.thisLight.Intensity);
        Assert.Equal(Look.Lit, Controls<Toggle>(panel, "硬阴影")[0].Face!.Color);
    });

    [Fact]
    public void The_default_light_is_protected_and_other_lights_are_copied_and_deleted() => Run(() =>
    {
        var panel = Show<RuruzAdi.LightPanel>();
        foreach (var button in (string[])["新建平行光", "复制", "删除"]) Tap(panel, button);
        // The copy and delete buttons first show their caption and then the refusal; the button
        // for a new light shows only the refusal.
        Assert.Equal(["不能新建平行光", "复制", "不能复制平行光", "删除", "不能删除平行光"], Tips);
        Assert.Single(All<ArchiveLight>());

        var spot = Announce(TXLightType.Spot);
        Tap(panel, "复制");
        Tap(panel, "删除");
        Assert.False(spot.Alive());
        // The shown light is gone, so these taps must find nothing to act on. The copy made before
        // it was deleted remains, which makes two lights with the directional one.
        foreach (var button in (string[])["删除", "复制", "开关", "无阴影"]) Tap(panel, button);
        Tap(panel, "spot_");
        Assert.Equal(2, All<ArchiveLight>().Count());

        Tap(panel, "dir_0");
        Assert.Equal(Sun, ArchiveCom.SelectedNode);
    });

    [Fact]
    public void A_texture_that_arrives_becomes_the_cookie_only_while_its_toggle_is_on() => Run(() =>
    {
        var panel = Show<RuruzAdi.LightPanel>();
        Tap(Controls<Toggle>(panel, "剪影")[0]);
        EngineChangeCom.Get.Report();
        Frames(2);
        // Turning the toggle on is not enough: without a texture the light has no cookie, even
        // after the engine reports a change.
        Assert.Null(Sun.thisLight.Cookie);
        EventManager.Post(UIEvent.ON_GET_TEXTURE, Texture.White);
        Assert.Equal(Texture.White, Sun.thisLight.Cookie);
        Tap(Controls<Toggle>(panel, "剪影")[0]);
        EventManager.Post(UIEvent.ON_GET_TEXTURE, Texture.Black);
        // With the toggle off, the arriving texture is not applied, and the earlier one is gone as
        // well.
        Assert.Null(Sun.thisLight.Cookie);
    });

    [Fact]
    public void The_older_view_needs_a_selected_light_and_edits_only_its_switch_and_colour() => Run(() =>
    {
        // The view is first shown with nothing selected, which logs this error; the second OnShow
        // finds the light.
        LoggedErrors.Expect("未获取到灯光信息");
        var view = Show<LightView>();
        Select(Sun);
        view.OnShow();
        var light = Sun.thisLight;
        var before = (light.Intensity, light.Shadows);
        Tap(SliderOf(view, "强度")!);
        Tap(view, "无阴影");
        Tap(view, "开关");
        view.OnColorBtnClick();
        Assert.Single(SceneObject.All<TovixColorPickerView>()).SetColor(new(1, 0, 0, 1));
        // The taps on the slider and on the shadow button must leave no trace, since this view
        // edits neither.
        Assert.Equal(before, (light.Intensity, light.Shadows));
        Assert.Equal((false, new Vector4(1, 0, 0, 1)), (light.Enabled, light.Color));
        // Unlike the panel above, this view deletes the directional light too.
        view.BtnDel();
        Frames();
        Assert.Empty(All<ArchiveLight>());
    });
}
