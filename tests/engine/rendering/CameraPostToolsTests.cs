/*
 * Checks the translation between the menus' messages and the effects of a VolumeProfile, in both
 * directions. Write packs a message and hands it to SetVolumeData, which sets the parameters; Read
 * gets it back through GetVolumeData and unpacks it. Messages hold slider positions and colours
 * with a switch, while the profile holds values with an override flag, so the tests look at the
 * scales, the limits and the rounding between the two. Reading is not free of effects: it adds
 * missing ones to the profile, so tests that look at a profile's effects have to mind the order of
 * their calls.
 */
using System.Numerics;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using Tovix3;
using Tovix3.Tools;
using Xunit;
using static Tovix3.EditCameraPostEffects.Types;

namespace Tovix.Tests;

public sealed class CameraPostToolsTests
{
    /// <summary>
    /// GetValues returns the values in ascending order, on which the list of expected numbers below
    /// relies.
    /// </summary>
    static readonly MsgType[] allTypes = System.Enum.GetValues<MsgType>();

    static T Read<T>(VolumeProfile profile, MsgType type) where T : IMessage<T>, new() =>
        CameraPostTools.GetVolumeData(profile, type)!.Unpack<T>();

    /// <summary>
    /// The type and the message are passed separately and may disagree, which one test uses on
    /// purpose.
    /// </summary>
    static void Write(VolumeProfile profile, MsgType type, IMessage message) =>
        CameraPostTools.SetVolumeData(profile, type, Any.Pack(message));

    static CameraVolumeSlider Slider(int position, bool on = true) => new() { IsOn = on, SValue = position };

    [Fact]
    public void Reading_adds_the_effects_switched_off()
    {
        var profile = new VolumeProfile();
        // The query is lazy and runs inside the first assertion. The profile is empty until then,
        // so the checks of its effects must follow that one.
        var answers = allTypes.Where(type => CameraPostTools.GetVolumeData(profile, type) != null).Select(type => (int)type);
        Assert.Equal([0, 1, 5, 6, 7, 8, 10, 11, 16, 17, 18, 19, 20, 21, 22, 23, 24], answers);
        // There are 17 answers but 18 effects, so message types and effects do not match one to
        // one.
        Assert.Equal(18, profile.Effects.Count);
        Assert.DoesNotContain(profile.Effects, e => e.Active);
    }

    [Fact]
    public void An_unset_effect_reports_its_defaults()
    {
        var profile = new VolumeProfile();
        Assert.Equal(new CameraDepthOfField
        {
            FocusDistance = Slider(10, false),
            FocalLength = Slider(16, false),
            Aperture = Slider(15, false),
            BladeCount = Slider(33, false),
            BladeCurvature = Slider(100, false),
            BladeRotation = Slider(50, false)
        },
            Read<CameraDepthOfField>(profile, MsgType.CameraDepthOfField));
        Assert.Equal(new CameraVignette
        {
            Color = new() { SColor = new() { A = 255 } },
            CenterX = Slider(50, false),
            CenterY = Slider(50, false),
            Intensity = Slider(0, false),
            Smoothness = Slider(19, false)
        },
            Read<CameraVignette>(profile, MsgType.CameraVignette));
        Assert.Equal("12001A002200", Convert.ToHexString(Read<CameraLiftGammaGain>(profile, MsgType.CameraLiftGammaGain).ToByteArray()));
        var bands = Read<CameraShadowsMidtonesHighlights>(profile, MsgType.CameraShadowsMidtonesHighlights);
        // Alpha is left at 0, which stands for no brightness offset, so the default is the neutral
        // grading colour.
        Assert.Equal(new Color256 { R = 255, G = 255, B = 255 }, bands.ShadowsColor.SColor);
        var lines = Read<CameraNTScreenSpaceOutlineControlVolume>(profile, MsgType.CameraNtscreenSpaceOutlineControlVolume);
        Assert.Equal((0, 100, 10, 30), (lines.Intensity.SValue, lines.IntensityForCharacter.SValue, lines.WidthMultiplier.SValue,
            lines.OutlineTintColorForEnvi.SColor.R));
        var character = Read<CameraNTCharRenderingControlVolume>(profile, MsgType.CameraNtcharRenderingControlVolume);
        Assert.Equal((1, 50, 2), (character.CharBaseColorMultiply.SValue, character.CharacterOverallShadowStrength.SValue,
            character.CharIndirectLightMinColor.SColor.R));
    }

    // The menus read a message, change one field and send the whole message back, so no other field may drift.
    [Fact]
    public void Every_slider_position_and_colour_round_trips()
    {
        foreach (var type in allTypes)
        {
            // One profile serves all fields of a type. As whole messages are compared, each write
            // must also undo what the previous one switched on.
            var profile = new VolumeProfile();
            if (CameraPostTools.GetVolumeData(profile, type) is not { } defaults) continue;
            // The message class is found by the name inside the packed answer, so a new effect is
            // tested without being listed here.
            var descriptor = TypeRegistry.FromFiles(CommonReflection.Descriptor).Find(Any.GetTypeName(defaults.TypeUrl));
            foreach (var field in descriptor.Fields.InFieldNumberOrder())
                for (var i = 0; i <= 255; i++)
                {
                    // Parsed anew from the defaults each time, so the message differs from them in
                    // the tested field alone.
                    var message = descriptor.Parser.ParseFrom(defaults.Value);
                    // Sliders are tried from 0 to 100. At 101 neither this condition nor the next
                    // holds, and the break goes on to the next field, as it does at once for
                    // fields of other kinds.
                    if (field.Accessor.GetValue(message) is CameraVolumeSlider slider && i <= 100)
                    {
                        slider.IsOn = true;
                        slider.SValue = i;
                    }
                    else if (field.Accessor.GetValue(message) is CameraVolumeColor { SColor: not null } color)
                    {
                        color.IsOn = true;
                        // Red and green run in opposite directions and blue is fixed, so exchanged
                        // channels are noticed: 10 gives (10, 245, 7, 10).
                        color.SColor = new() { R = i, G = 255 - i, B = 7, A = i };
                    }
                    else break;
                    // The two halves of the centre share one switch and read back alike, so the
                    // expected message has both on.
                    if (field.Name is "centerX" or "centerY")
                        ((CameraVignette)message).CenterX.IsOn = ((CameraVignette)message).CenterY.IsOn = true;
                    Write(profile, type, message);
                    var readBack = descriptor.Parser.ParseFrom(CameraPostTools.GetVolumeData(profile, type)!.Value);
                    if (field.Name is "bladeCount" or "skipIterations")
                    {
                        // A slider position between two integer values is rounded once and is stable after that.
                        Write(profile, type, readBack);
                        Assert.Equal(readBack, descriptor.Parser.ParseFrom(CameraPostTools.GetVolumeData(profile, type)!.Value));
                    }
                    else if (type == MsgType.CameraShadowsMidtonesHighlights && i == 255)
                    {
                        // An opaque grading colour has no brightness offset, which reads back as alpha 0.
                        ((CameraVolumeColor)field.Accessor.GetValue(message)).SColor.A = 0;
                        Assert.Equal(message, readBack);
                    }
                    else Assert.Equal(message, readBack);
                }
        }
    }

    /// <summary>
    /// The range from -2 to 2 is spread evenly over 100 positions: 75 gives -2 + 4 * 0.75 = 1.
    /// Positions outside 0 to 100 are held at the ends.
    /// </summary>
    [Theory]
    [InlineData(0, -2), InlineData(75, 1), InlineData(100, 2), InlineData(120, 2), InlineData(-5, -2)]
    public void Slider_positions_span_the_parameter_range(int position, float stops)
    {
        var profile = new VolumeProfile();
        Write(profile, MsgType.CameraColorAdjustments, new CameraColorAdjustments { IsOn = true, PostExposure = Slider(position) });
        var effect = profile.Get<ColorAdjustments>();
        Assert.Equal((true, true, stops), (effect.Active, effect.Exposure.Override, effect.Exposure.Value));
        Assert.False(effect.Contrast.Override);   // the message did not contain it
    }

    /// <summary>
    /// The value has a lower limit of 0 but no upper one, whereas the answer stays within the
    /// slider: 250 is stored as 250 and reported as 100.
    /// </summary>
    [Theory]
    [InlineData(3, 3, 3), InlineData(250, 250, 100), InlineData(-5, 0, 0)]
    public void Unbounded_parameters_use_the_slider_position_as_their_value(int position, float value, int answer)
    {
        var profile = new VolumeProfile();
        Write(profile, MsgType.CameraNtcharRenderingControlVolume,
            new CameraNTCharRenderingControlVolume { CharRimLightMultiplier = Slider(position) });
        Assert.Equal(value, profile.Get<CharacterLook>().RimMultiply.Value);
        Assert.Equal(answer,
            Read<CameraNTCharRenderingControlVolume>(profile, MsgType.CameraNtcharRenderingControlVolume).CharRimLightMultiplier.SValue);
    }

    [Fact]
    public void Opaque_white_is_a_neutral_grading_colour()
    {
        var profile = new VolumeProfile();
        // Alpha carries the brightness offset, and 255 means none. That is why the fourth
        // component expected below is 0 and not 1.
        var white = new CameraVolumeColor { IsOn = true, SColor = new() { R = 255, G = 255, B = 255, A = 255 } };
        Write(profile, MsgType.CameraLiftGammaGain, new CameraLiftGammaGain { LiftColor = white, GammaColor = white, GainColor = white });
        Write(profile, MsgType.CameraShadowsMidtonesHighlights,
            new CameraShadowsMidtonesHighlights { ShadowsColor = white, MidtonesColor = white, HighlightsColor = white });
        var wheels = profile.Get<LiftGammaGain>();
        var bands = profile.Get<ShadowsMidtonesHighlights>();
        Assert.All([wheels.Lift, wheels.Gamma, wheels.Gain, bands.Shadows, bands.Midtones, bands.Highlights],
            color => Assert.Equal((true, new Vector4(1, 1, 1, 0)), (color.Override, color.Value)));
    }

    [Fact]
    public void Only_the_wide_angle_lens_distorts()
    {
        var profile = new VolumeProfile();
        // IsOn is left unset and the lens still becomes active, while the fisheye lens below
        // switches it off with IsOn set. The lens type alone decides.
        Write(profile, MsgType.CameraLensType, new CameraLensType { LType = CameraLensType.Types.LensType.WaiAngle });
        var lens = profile.Get<LensDistortion>();
        Assert.Equal((true, 0.37f, 1.23f), (lens.Active, lens.Intensity.Value, lens.Scale.Value));
        Write(profile, MsgType.CameraLensType, new CameraLensType { IsOn = true, LType = CameraLensType.Types.LensType.Fish });
        // The effect fetched earlier is looked at again, so the second message must change it in
        // place.
        Assert.False(lens.Active);
    }

    [Fact]
    public void The_message_of_another_effect_changes_nothing()
    {
        var profile = new VolumeProfile();
        // The error has to come before an effect is added, or the last assertion would find a
        // bloom in the profile.
        Assert.ThrowsAny<Exception>(() => Write(profile, MsgType.CameraBloom, new CameraVignette { IsOn = true }));
        // Fog is ignored without an error and leaves no effect either.
        Write(profile, MsgType.CameraFog, new CameraFog { IsOn = true });
        Assert.Empty(profile.Effects);
    }

    // A camera's saved messages must restore everything that its filter set.
    [Fact]
    public void A_filter_round_trips_through_messages()
    {
        foreach (var category in FilterTools.GetFilterTitle())
            foreach (var filter in FilterTools.GetFilterNameList(category)!)
            {
                var chosen = Resources.Load<VolumeProfile>("tovix3/filter/Post/" + filter.key)!;
                // Reading adds effects that the filter lacks. The copy takes them, so the loop
                // over the chosen profile below sees just the filter's own.
                var before = chosen.Copy();
                var after = new VolumeProfile();
                foreach (var type in allTypes)
                    if (CameraPostTools.GetVolumeData(before, type) is { } data) CameraPostTools.SetVolumeData(after, type, data);
                // Without this check, two missing textures would pass as the same one further
                // down.
                Assert.NotNull(chosen.Find<ColorLookup>()!.Texture.Value);
                // Presence is not enough, since an effect that was merely read is added switched
                // off. It must be active after the transfer.
                foreach (var effect in chosen.Effects)
                    if (effect is not LensDistortion)   // stored as the camera's lens type
                        Assert.True(after.Effects.Single(e => e.GetType() == effect.GetType()).Active, $"{filter.key}: {effect}");
                // The message cannot hold the texture itself, so writing it has to lead back to
                // the same loaded object.
                Assert.Same(chosen.Find<ColorLookup>()!.Texture.Value, after.Find<ColorLookup>()!.Texture.Value);
            }
        Assert.Null(FilterTools.GetFilterNameList(new("?", "?")));
    }

    [Fact]
    public void Grading_colours_round_trip()
    {
        var before = new VolumeProfile();
        var after = new VolumeProfile();
        var wheels = before.Get<LiftGammaGain>();
        wheels.Active = true;
        wheels.Lift.Override = true;
        // Includes a channel above 1 and a negative brightness offset, which a plain colour could
        // not express.
        wheels.Lift.Value = new(1, 0.8f, 1.2f, -0.4f);
        CameraPostTools.SetVolumeData(after, MsgType.CameraLiftGammaGain,
            CameraPostTools.GetVolumeData(before, MsgType.CameraLiftGammaGain)!);
        // The colour passes through a message with limited precision, so a small rounding loss is
        // accepted.
        Assert.True(Vector4.Distance(wheels.Lift.Value, after.Get<LiftGammaGain>().Lift.Value) < 0.01f);
        // Gain was not set before the transfer, and being sent along must not switch it on.
        Assert.False(after.Get<LiftGammaGain>().Gain.Override);
    }
}
