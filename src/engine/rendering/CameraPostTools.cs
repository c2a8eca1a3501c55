using System.Numerics;
using Google.Protobuf.WellKnownTypes;
using Tovix.Platform;
using static Tovix3.EditCameraPostEffects.Types;
using Type = System.Type;

namespace Tovix3.Tools;

/// <summary>Converts between the effect messages of the host protocol and the effects in a camera's volume profile.</summary>
public static class CameraPostTools
{
    const string LookupTextureFolder = "tovix3/filter/";

    static readonly VolumeProfile unused = new();

    static readonly Dictionary<MsgType, EffectMapping> mappings = new()
    {
        [MsgType.CameraColorAdjustments] = EffectMapping.Of<ColorAdjustments, CameraColorAdjustments>([
            ("postExposure", e => e.Exposure),
            ("contrast", e => e.Contrast),
            ("hueShift", e => e.HueShift),
            ("colorFilter", e => e.Filter),
            ("saturation", e => e.Saturation)]),
        [MsgType.CameraWhiteBalance] = EffectMapping.Of<WhiteBalance, CameraWhiteBalance>([
            ("temperature", e => e.Temperature),
            ("tint", e => e.Tint)]),
        [MsgType.CameraDepthOfField] = EffectMapping.Of<DepthOfField, CameraDepthOfField>([
            ("focusDistance", e => e.FocusDistance),
            ("focalLength", e => e.FocalLength),
            ("aperture", e => e.Aperture),
            ("bladeCount", e => e.Blades),
            ("bladeCurvature", e => e.Curvature),
            ("bladeRotation", e => e.Rotation)],
            ReadExactFocus,
            WriteExactFocus),
        [MsgType.CameraVignette] = EffectMapping.Of<Vignette, CameraVignette>([
            ("intensity", e => e.Intensity),
            ("smoothness", e => e.Smoothness),
            ("color", e => e.Color)],
            ReadVignetteShape,
            WriteVignetteShape),
        [MsgType.CameraFilmGrain] = EffectMapping.Of<FilmGrain, CameraFilmGrain>([("intensity", e => e.Intensity)]),
        [MsgType.CameraBloom] = EffectMapping.Of<Bloom, CameraBloom>([
            ("threshold", e => e.Threshold),
            ("intensity", e => e.Intensity),
            ("scatter", e => e.Scatter),
            ("tintColor", e => e.Tint),
            ("skipIterations", e => e.Skip)]),
        [MsgType.CameraChromaticAberration] = EffectMapping.Of<ChromaticAberration, CameraChromaticAberration>([
            ("intensity", e => e.Intensity)]),
        [MsgType.CameraMotionBlur] = EffectMapping.Of<MotionBlur, CameraMotionBlur>([("intensity", e => e.Intensity)]),
        // The lens type is write-only here: hosts read it from the camera's node.
        [MsgType.CameraLensType] = EffectMapping.Of<LensDistortion, CameraLensType>([], read: null, WriteLens),
        [MsgType.CameraTonemapping] = EffectMapping.Of<Tonemapping, CameraTonemapping>([], static (_, _) => { }, static (effect, message) =>
        {
            if (message.IsOn) Override(effect.Mode, TonemappingMode.Filmic);
        }),
        [MsgType.CameraColorLookup] = EffectMapping.Of<ColorLookup, CameraColorLookup>([],
            static (effect, message) => message.IconName = effect.Texture.Value?.Name ?? "", WriteLookup),
        [MsgType.CameraLiftGammaGain] = EffectMapping.Of<LiftGammaGain, CameraLiftGammaGain>([
            ("liftColor", e => e.Lift),
            ("gammaColor", e => e.Gamma),
            ("gainColor", e => e.Gain)], static (_, message) =>
            {
                // Only overridden parameters report a colour.
                foreach (var record in new[] { message.LiftColor, message.GammaColor, message.GainColor })
                    if (!record.IsOn) record.SColor = null;
            },
            static (effect, message) =>
            {
                DropOpaqueAlpha(effect.Lift, message.LiftColor);
                DropOpaqueAlpha(effect.Gamma, message.GammaColor);
                DropOpaqueAlpha(effect.Gain, message.GainColor);
            }),
        [MsgType.CameraShadowsMidtonesHighlights] = EffectMapping.Of<ShadowsMidtonesHighlights, CameraShadowsMidtonesHighlights>([
            ("shadowsColor", e => e.Shadows),
            ("midtonesColor", e => e.Midtones),
            ("highlightsColor", e => e.Highlights)],
            static (_, _) => { },
            static (effect, message) =>
            {
                DropOpaqueAlpha(effect.Shadows, message.ShadowsColor);
                DropOpaqueAlpha(effect.Midtones, message.MidtonesColor);
                DropOpaqueAlpha(effect.Highlights, message.HighlightsColor);
            }),
        [MsgType.CameraNtenvironmentControlVolume] = EffectMapping.Of<EnvironmentLook, CameraNTEnvironmentControlVolume>([
            ("tintColor", e => e.Tint),
            ("addColor", e => e.Add)]),
        [MsgType.CameraNtcharRenderingControlVolume] = EffectMapping.Of<CharacterLook, CameraNTCharRenderingControlVolume>([
            ("charBaseColorMultiply", e => e.BaseMultiply),
            ("charBaseColorTintColor", e => e.BaseTint),
            ("charMulColorIntensity", e => e.MulIntensity),
            ("charMulColor", e => e.MulColor),
            ("charLerpColorUsage", e => e.LerpUsage),
            ("charLerpColor", e => e.LerpColor),
            ("charOcclusionUsage", e => e.OcclusionUsage),
            ("charIndirectLightMultiplier", e => e.IndirectMultiply),
            ("charIndirectLightMinColor", e => e.IndirectMin),
            ("mainDirectionalLightIntensityMultiplier", e => e.MainLightMultiply),
            ("mainDirectionalLightIntensityColor", e => e.MainLightColor),
            ("additionalLightIntensityMultiplier", e => e.OtherLightsMultiply),
            ("additionalLightIntensityColor", e => e.OtherLightsColor),
            ("specularIntensityMultiplier", e => e.SpecularMultiply),
            ("specularTintColor", e => e.SpecularTint),
            ("depthTextureRimLightAndShadowWidthMultiplier", e => e.RimWidth),
            ("characterOverallShadowStrength", e => e.ShadowStrength),
            ("characterOverallShadowTintColor", e => e.ShadowTint),
            ("charRimLightMultiplier", e => e.RimMultiply),
            ("charRimLightTintColor", e => e.RimTint),
            ("charOutlineWidthMultiplier", e => e.OutlineWidth),
            ("charOutlineMulColor", e => e.OutlineColor)]),
        [MsgType.CameraNtshadowControlVolume] = EffectMapping.Of<ShadowLook, CameraNTShadowControlVolume>([
            ("characterOverallShadowStrength", e => e.Strength),
            ("characterOverallShadowTintColor", e => e.Tint)]),
        [MsgType.CameraNtscreenSpaceOutlineControlVolume] = EffectMapping.Of<ToonOutline, CameraNTScreenSpaceOutlineControlVolume>([
            ("intensity", e => e.Intensity),
            ("intensityForCharacter", e => e.CharacterIntensity),
            ("intensityForEnvironment", e => e.EnvironmentIntensity),
            ("widthMultiplier", e => e.Width),
            ("widthMultiplierForCharacter", e => e.CharacterWidth),
            ("widthMultiplierForEnvironment", e => e.EnvironmentWidth),
            ("outlineTintColor", e => e.Tint),
            ("outlineTintColorForChar", e => e.CharacterTint),
            ("outlineTintColorForEnvi", e => e.EnvironmentTint),
            ("flatSkin", e => e.FlatSkin)]),
        [MsgType.CameraNtanimePostProcessVolume] = EffectMapping.Of<AnimeLight, CameraNTAnimePostProcessVolume>([
            ("intensity", e => e.Intensity),
            ("topLightEffectDrawHeight", e => e.TopHeight),
            ("topLightEffectIntensity", e => e.TopIntensity),
            ("topLightDesaturate", e => e.TopDesaturate),
            ("topLightTintColor", e => e.TopTint),
            ("bottomDarkenEffectDrawHeight", e => e.BottomHeight),
            ("bottomDarkenEffectIntensity", e => e.BottomIntensity)]),
    };

    /// <summary>The effect type that each message type controls.</summary>
    public static readonly IReadOnlyDictionary<MsgType, Type> efNameDic = mappings.ToDictionary(m => m.Key, m => m.Value.Effect);

    /// <summary>
    /// Applies a message to its effect; message types without an effect are ignored. Throws without changing anything when the payload
    /// does not match the message type.
    /// </summary>
    public static void SetVolumeData(VolumeProfile profile, MsgType mType, Any msg)
    {
        if (!mappings.TryGetValue(mType, out var mapping)) return;
        var message = mapping.Unpack(msg);
        mapping.Write(message, GetVolumeComponet(profile, mapping.Effect));
    }

    /// <summary>
    /// Applies a saved record. Records are rounded to slider positions, so <paramref name="exact"/> supplies the values
    /// of all fields that still agree with it; a field that differs was edited by a host and wins.
    /// </summary>
    public static void RestoreVolumeData(VolumeProfile profile, MsgType mType, Any msg, VolumeProfile exact)
    {
        if (!mappings.TryGetValue(mType, out var mapping)) return;
        var message = mapping.Unpack(msg);
        mapping.Restore(message, profile.Get(mapping.Effect), exact.Get(mapping.Effect));
    }

    /// <summary>Returns the effect's state as a message; null for message types without an effect and for the lens type.</summary>
    public static Any? GetVolumeData(VolumeProfile profile, MsgType mType) =>
        mappings.TryGetValue(mType, out var mapping) ? mapping.Read(GetVolumeComponet(profile, mapping.Effect)) : null;

    /// <summary>The same for a record of the camera, which must not add missing effects to it.</summary>
    public static Any? ArchiveVolumeData(VolumeProfile profile, MsgType mType) =>
        mappings.TryGetValue(mType, out var mapping) && profile.Effects.All(effect => effect.GetType() != mapping.Effect)
            ? GetVolumeData(unused, mType)
            : GetVolumeData(profile, mType);

    /// <summary>Returns the effect, adding it if it is missing (inactive, with nothing overridden).</summary>
    public static VolumeEffect GetVolumeComponet(VolumeProfile profile, Type type) => profile.Get(type);

    // Whole slider positions are a metre apart, which is too much for a face. A host that does not know the exact one changes only the
    // other, which counts then.
    static void WriteExactFocus(DepthOfField effect, CameraDepthOfField message)
    {
        var exact = message.ExactFocusDistance;
        if (exact == 0 || message.FocusDistance?.SValue != (int)MathF.Round(exact)) return;
        effect.FocusDistance.Value = TovixUtils.ToLerp(exact, effect.FocusDistance.Min, effect.FocusDistance.Max);
    }

    static void ReadExactFocus(DepthOfField effect, CameraDepthOfField message)
    {
        var distance = effect.FocusDistance;
        var exact = MathF.Round(TovixUtils.ToOneHundred(distance.Value, distance.Min, distance.Max), 2);
        if (!distance.IsDefault && exact != message.FocusDistance.SValue) message.ExactFocusDistance = exact;
    }

    // Two sliders share one centre parameter, so the X slider's switch decides whether it is overridden.
    static void WriteVignetteShape(Vignette effect, CameraVignette message)
    {
        effect.Rounded.Override = message.RoundedIson;
        effect.Rounded.Value = message.RoundedIson;
        if (message is not { CenterX: { } x, CenterY: { } y }) return;
        effect.Center.Override = x.IsOn;
        effect.Center.Value = new(TovixUtils.ToLerp(x.SValue, 0, 1), TovixUtils.ToLerp(y.SValue, 0, 1));
    }

    static void ReadVignetteShape(Vignette effect, CameraVignette message)
    {
        CameraVolumeSlider Position(float value) =>
            new() { IsOn = effect.Center.Override, SValue = TovixUtils.ToOneHundredInt(value, 0, 1) };
        message.CenterX = Position(effect.Center.Value.X);
        message.CenterY = Position(effect.Center.Value.Y);
        message.RoundedIson = effect.Rounded.Override;
    }

    // The alpha of a grading colour carries its brightness offset, which is neutral at 0. A colour picker sends opaque colours
    // and means only their hue: taken as an offset, alpha 255 would turn the whole image white.
    static void DropOpaqueAlpha(Param<Vector4> color, CameraVolumeColor? record)
    {
        if (record is { SColor.A: >= 255 }) color.Value = color.Value with { W = 0 };
    }

    static void WriteLens(LensDistortion effect, CameraLensType message)
    {
        effect.Active = message.LType == CameraLensType.Types.LensType.WaiAngle;
        if (effect.Active) SetLens(effect, CameraNode.Types.LensType.WaiAngle, distortion: 0);
    }

    /// <param name="distortion">A slider position that leads from the lens type's own distortion to the strongest one.</param>
    public static void SetLens(LensDistortion effect, CameraNode.Types.LensType type, float distortion)
    {
        var (intensity, scale, vertical) = type switch
        {
            CameraNode.Types.LensType.WaiAngle => (0.37f, 1.23f, 1),
            CameraNode.Types.LensType.Fish => (0.85f, 1, 1),
            CameraNode.Types.LensType.Fullshot => (0.5f, 1, 0),
            _ => (0f, 1f, 1),
        };
        Override(effect.Intensity, TovixUtils.ToLerp(distortion, intensity, 1));
        Override(effect.Scale, scale);
        Override(effect.Vertical, vertical);
    }

    // Filters come with their lookup texture loaded; a saved camera has only its name.
    static void WriteLookup(ColorLookup effect, CameraColorLookup message)
    {
        if (message.IconName == "" || message.IconName == effect.Texture.Value?.Name) return;
        if (LoadLookup(message.IconName) is { } texture) Override(effect.Texture, texture);
        else Log.Warn($"There is no look-up picture \"{message.IconName}\"");
    }

    internal static Texture? LoadLookup(string name) => Resources.Load<Texture>(LookupTextureFolder + name);

    static void Override<T>(Param<T> param, T value)
    {
        param.Override = true;
        param.Value = value;
    }
}
