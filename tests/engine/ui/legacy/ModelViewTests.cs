/*
 * Works the tabs of the model view and the colour tools beneath them, and compares what the user
 * sees with the material, background or animation that was changed. OpenTab opens the lab entry
 * afresh and chooses a tab. TapAt hits a place inside a control given as a fraction of its size,
 * which is how colours are picked. The last tests build a picker or a tape on a bare canvas, or
 * call the colour conversion directly.
 */
using System.Numerics;
using ColorUiTools;
using RuruzAdi;
using Tovix.Platform;
using Tovix.Platform.Tests;
using Tovix3;
using Xunit;
using Zarn;
using static Tovix.Tests.Captions;

namespace Tovix.Tests;

public class ModelViewTests : EngineTest
{
    static ColorPicker Picker => Assert.Single(SceneObject.All<ColorPicker>());

    static void OpenTab(string caption)
    {
        Lab.Open("model-view");
        Tap(caption);
    }

    /// <param name="point">From (0, 0) at the lower left to (1, 1).</param>
    static void TapAt(Component control, Vector2 point)
    {
        Frames();
        var node = (RectNode)control.Transform;
        // Scales the fraction to the control's box, whose origin need not be its corner, and then
        // turns the local point into world coordinates for the pointer.
        Ui.Tap(node.ToWorld(new(node.Box.Min + point * node.Size, 0)).AsVector2());
        Frames();
    }

    [Fact]
    public void Cancelling_restores_both_background_colours_and_confirming_keeps_the_new_one() => Run(() =>
    {
        OpenTab("场景");
        var background = ZarnCameraBackground.Get!.Settings;
        var before = (background.FirstColor, background.SecondColor);
        foreach (var button in new[] { "顶部颜色", "地面颜色" })
        {
            Tap(button);
            TapAt(Picker, new(0.25f, 0.5f));
            Assert.NotEqual(before, (background.FirstColor, background.SecondColor));
        }
        Tap("取消");
        // Both colours were changed one after the other, so cancelling must remember more than the
        // colour edited last.
        Assert.Equal(before, (background.FirstColor, background.SecondColor));

        Tap("地面颜色");
        TapAt(Picker, new(0.25f, 0.5f));
        // A tap on a transparent place picks nothing; the red of the tap before must remain and be
        // confirmed.
        TapAt(Picker, new(0.02f, 0.02f));   // transparent
        Tap("确认");
        Assert.Equal(before.FirstColor, background.FirstColor);
        Assert.True(Vector4.Distance(new(1, 0, 0, 1), background.SecondColor) < 0.1f, $"{background.SecondColor} is not red");
    });

    [Fact]
    public void The_HDR_slider_scales_the_emission_until_it_is_cancelled() => Run(() =>
    {
        OpenTab("材质");
        Tap("base");
        var material = ModModel.Instance.GetMatList().Single(static found => found.Name == "base");
        var before = material.Get<Vector4>("_EmissionColor");
        SceneObject.All<MatPanel>()[0].Object.AllBelow<Slider>()[^1].Value = 2;
        // The slider works as a power of two: at 2 the colour is multiplied by 4. Alpha is not
        // scaled but set to 1.
        Assert.Equal((before * 4) with { W = 1 }, material.Get<Vector4>("_EmissionColor"));
        Tap("取消");
        Assert.Equal(before, material.Get<Vector4>("_EmissionColor"));
    });

    [Theory, InlineData("材质"), InlineData("动画")]
    public void A_tab_that_needs_a_model_stays_closed_without_one(string tab) => Run(() =>
    {
        OpenTab("内置模型");
        Tap(tab);
        // The list belongs to the content of a tab; its absence shows that the tab did not open.
        Assert.Empty(SceneObject.All<ModelView>()[0].Object.AllBelow<RecyclingList>());
    });

    [Fact]
    public void The_chosen_material_is_still_the_edited_one_when_its_tab_opens_again() => Run(() =>
    {
        OpenTab("材质");
        Tap("ring");
        Tap("动画");
        Tap("材质");
        SceneObject.All<MatPanel>()[0].Object.AllBelow<Slider>()[0].Value = 0.25f;
        // Looks for the changed value instead of the name, so Single also proves that no other
        // material was edited.
        Assert.Equal("ring", ModModel.Instance.GetMatList().Single(static found => found.Get<float>("_Metallic") == 0.25f).Name);
    });

    [Fact]
    public void The_chosen_animation_plays_and_the_slider_poses_it() => Run(() =>
    {
        OpenTab("动画");
        Tap("ring bounces");
        var player = ModModel.Instance.GetAnimation()!;
        Assert.Equal("ring bounces", player.Current?.Name);
        Assert.Single(SceneObject.All<Slider>()).Value = 0.5f;
        Frames(2);
        // The slider gives the place within the clip; at its middle the ring must stand at half a
        // unit.
        Assert.Equal(0.5f, player.Transform.Child("ring")!.LocalPosition.Y, 0.001f);
    });

    [Fact]
    public void The_picker_resizes_a_copy_and_reads_the_last_pixel_at_the_far_corner() => Run(() =>
    {
        var shared = new Texture(new Pixels(2, 1, [255, 0, 0, 255, 0, 0, 255, 255]));
        var node = Ui.Canvas().New("picker").Fix(100, 100).At(100, 100);
        node.AddImage(Vector4.One, hitTarget: true).Texture = shared;
        var picker = node.Add<ColorPicker>(added => added.pickerObj = node.New("marker"));
        // Just inside the far corner, where rounding up would step past the last pixel. The result
        // must be the blue one.
        TapAt(picker, new(0.999f));
        Assert.Equal(1, picker.pickedColor.Z, 0.02f);
        // The picker spans 100 by 100, but the texture it was given may be in use elsewhere and
        // must keep its two pixels.
        Assert.Equal(2, shared.Width);
    });

    /// <summary>
    /// Spaces around the digits are ignored. Of eight digits the first two are skipped, so 7FFF0000
    /// is opaque red, and a leading # is refused with a logged error.
    /// </summary>
    [Theory]
    [InlineData(" ff8000 ", 255, 128, 255), InlineData("7FFF0000", 255, 0, 255), InlineData("", 0, 0, 0), InlineData("#FF8000", 0, 0, 0)]
    public void Hexadecimal_colours_are_read(string text, int red, int green, int alpha) => Run(() =>
    {
        if (text.StartsWith('#')) LoggedErrors.Expect(text);
        Assert.Equal(new Vector4(red, green, 0, alpha) / 255, ColorTools.ConvertHexToColor(text));
    });

    /// <summary>
    /// Lime has a hue of 90 degrees, a quarter of the circle. The vertical tape gives that quarter,
    /// while the horizontal one counts from the other end and gives 0.75.
    /// </summary>
    [Theory]
    [InlineData(E_DrawDirection.Vertical, 0.25f), InlineData(E_DrawDirection.Horizontal, 0.75f)]
    public void A_hue_tape_finds_the_place_of_a_colour(E_DrawDirection direction, float scale) => Run(() =>
    {
        var tape = ColoredTape.Make(Ui.Canvas().New("tape").Fix(60, 120), direction, (0, 1), ColoredTape.Hues);
        var lime = new Vector4(0.5f, 1, 0, 1);
        Assert.True(Vector4.Distance(lime, tape.GetColor(tape.GetPosition(lime))) < 0.001f);
        Assert.Equal(scale, tape.GetScale(lime), 0.001f);
    });
}
