/*
 * Save and Load work from one table that maps an effect type to its stored name and its parameter
 * rows. A row holds a function that fetches the parameter object from an effect, so the same row
 * serves for reading and for writing. Save walks the effects of a profile and lets ToEntry turn
 * parameters into entries; Load starts with a new profile, finds the row by the entry's key and
 * lets Apply fill the parameter in. ToEntry and Apply choose the entry's field by the parameter's
 * type, so the two have to be changed together.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3.Tools;
using ParamRow = (string Label, System.Func<Tovix.Platform.VolumeEffect, Tovix.Platform.Param> Param);

namespace Tovix3;

/// <summary>
/// Converts post-processing effects to a list of named settings and back: "泛光" says whether bloom is on,
/// and "泛光_强度" is its intensity.
/// </summary>
public static class EffectSettings
{
    /// <summary>
    /// Stands for a null texture in StrValue; Apply turns it back into null instead of loading a
    /// lookup.
    /// </summary>
    const string NoTexture = "None";
    /// <summary>
    /// Both center rows return the same Vector2 parameter. Only the label at the end of the key
    /// tells which component an entry carries, so the table, ToEntry and Apply have to share these
    /// constants.
    /// </summary>
    const string CenterX = "X中心";
    const string CenterY = "Y中心";

    /// <summary>
    /// Names and labels are part of the stored keys, so renaming one makes Load skip entries saved
    /// under the old one. Load takes the first match, so names must be unique in the table and
    /// labels unique within an effect. A name must not contain an underscore, because Load cuts the
    /// key at the first one. An effect without rows stores only whether it is on.
    /// </summary>
    static readonly Dictionary<Type, (string Name, ParamRow[] Rows)> effects = new()
    {
        [typeof(Tonemapping)] = Settings<Tonemapping>("色调", ("色调", e => e.Mode)),
        [typeof(WhiteBalance)] = Settings<WhiteBalance>("白平衡", ("温度", e => e.Temperature), ("色彩", e => e.Tint)),
        [typeof(Vignette)] = Settings<Vignette>("暗角", (CenterX, e => e.Center), (CenterY, e => e.Center), ("强度", e => e.Intensity),
            ("软化", e => e.Smoothness), ("颜色", e => e.Color), ("形状", e => e.Rounded)),
        [typeof(Bloom)] = Settings<Bloom>("泛光", ("阈值", e => e.Threshold), ("强度", e => e.Intensity), ("散射", e => e.Scatter),
            ("颜色", e => e.Tint), ("迭代次数", e => e.Skip)),
        [typeof(ColorAdjustments)] = Settings<ColorAdjustments>("调色", ("曝光", e => e.Exposure), ("对比度", e => e.Contrast),
            ("色相", e => e.HueShift), ("颜色", e => e.Filter), ("饱和度", e => e.Saturation)),
        [typeof(ChromaticAberration)] = Settings<ChromaticAberration>("色差", ("强度", e => e.Intensity)),
        [typeof(DepthOfField)] = Settings<DepthOfField>("景深", ("焦点距离", e => e.FocusDistance), ("焦距", e => e.FocalLength),
            ("光圈", e => e.Aperture), ("叶片数", e => e.Blades), ("叶片曲率", e => e.Curvature),
            ("叶片旋转", e => e.Rotation)),
        [typeof(FilmGrain)] = Settings<FilmGrain>("颗粒", ("强度", e => e.Intensity)),
        [typeof(LiftGammaGain)] = Settings<LiftGammaGain>("伽马值"),
        [typeof(MotionBlur)] = Settings<MotionBlur>("模糊", ("强度", e => e.Intensity)),
        [typeof(ShadowsMidtonesHighlights)] = Settings<ShadowsMidtonesHighlights>("阴影中间调高光"),
        [typeof(EnvironmentLook)] = Settings<EnvironmentLook>("卡通环境材质控制", ("全局染色", e => e.Tint),
            ("全局叠加颜色", e => e.Add)),
        [typeof(CharacterLook)] = Settings<CharacterLook>("卡通角色渲染控制", ("基础颜色叠加", e => e.BaseMultiply),
            ("基础颜色染色", e => e.BaseTint), ("叠加颜色强度", e => e.MulIntensity), ("叠加颜色", e => e.MulColor),
            ("插值颜色强度", e => e.LerpUsage), ("颜色插值", e => e.LerpColor), ("AO强度", e => e.OcclusionUsage),
            ("间接光叠加", e => e.IndirectMultiply), ("间接光颜色", e => e.IndirectMin),
            ("主光源颜色强度", e => e.MainLightMultiply), ("主光源颜色", e => e.MainLightColor),
            ("额外灯光强度", e => e.OtherLightsMultiply), ("额外灯光颜色", e => e.OtherLightsColor),
            ("高光强度", e => e.SpecularMultiply), ("高光颜色", e => e.SpecularTint), ("边缘光偏移值", e => e.RimWidth),
            ("覆盖阴影强度", e => e.ShadowStrength), ("覆盖阴影颜色", e => e.ShadowTint),
            ("边缘光强度", e => e.RimMultiply), ("边缘光颜色", e => e.RimTint), ("全局描边宽度", e => e.OutlineWidth),
            ("描边叠加颜色", e => e.OutlineColor)),
        [typeof(ShadowLook)] = Settings<ShadowLook>("卡通阴影控制", ("覆盖阴影颜色", e => e.Tint),
            ("覆盖阴影颜色强度", e => e.Strength)),
        [typeof(ToonOutline)] = Settings<ToonOutline>("卡通屏幕描边控制", ("全局强度", e => e.Intensity),
            ("角色强度", e => e.CharacterIntensity), ("环境强度", e => e.EnvironmentIntensity), ("描边叠加", e => e.Width),
            ("角色描边叠加", e => e.CharacterWidth), ("环境描边叠加", e => e.EnvironmentWidth), ("描边颜色", e => e.Tint),
            ("角色描边颜色", e => e.CharacterTint), ("环境描边颜色", e => e.EnvironmentTint)),
        [typeof(AnimeLight)] = Settings<AnimeLight>("卡通屏幕渐变", ("强度", e => e.Intensity),
            ("顶部效果宽度", e => e.TopHeight), ("顶部效果强度", e => e.TopIntensity),
            ("顶部效果减淡", e => e.TopDesaturate), ("顶部效果颜色", e => e.TopTint),
            ("底部效果宽度", e => e.BottomHeight), ("底部效果强度", e => e.BottomIntensity)),
        [typeof(ColorLookup)] = Settings<ColorLookup>("滤镜", ("滤镜类型", e => e.Texture)),
        [typeof(LensDistortion)] = Settings<LensDistortion>("镜头", ("强度", e => e.Intensity),
            ("强度MAX", e => Limit(e.Intensity.Max)), ("强度MIN", e => Limit(e.Intensity.Min)), ("缩放", e => e.Scale),
            ("缩放MAX", e => Limit(e.Scale.Max)), ("缩放MIN", e => Limit(e.Scale.Min))),
    };

    /// <summary>Written for others, who may not know our limits. Reading it back changes nothing.</summary>
    static Param<float> Limit(float value) => new(value);

    /// <summary>
    /// Lets the table use lambdas typed to one effect although its rows take any VolumeEffect. The
    /// cast holds because both Save and Load pick the rows by the same type that they take the
    /// effect from.
    /// </summary>
    static (string Name, ParamRow[] Rows) Settings<T>(string name, params (string Label, Func<T, Param> Param)[] rows)
        where T : VolumeEffect =>
        (name, Array.ConvertAll(rows, static row => new ParamRow(row.Label, effect => row.Param((T)effect))));

    /// <summary>Lists the profile's effects with their overridden parameters, and all settings of an active lens.</summary>
    public static List<VolumeKeyValue> Save(VolumeProfile profile)
    {
        var entries = new List<VolumeKeyValue>();
        foreach (var effect in profile.Effects)
        {
            // The lookup is by exact runtime type, so an effect that is not in the table, even a
            // subclass of a listed one, is left out.
            if (!effects.TryGetValue(effect.GetType(), out var settings)) continue;
            // The switch is written for an inactive effect too, so that its being off is kept.
            entries.Add(new() { Key = settings.Name, BoolValue = effect.Active });
            foreach (var (label, paramOf) in settings.Rows)
            {
                var param = paramOf(effect);
                // An active bloom that overrides only an intensity of 0.8 gives "泛光" with true and
                // "泛光_强度" with 0.8. Other effects write their overridden parameters even while
                // inactive. A lens ignores the override flags: active, it writes all its rows, and
                // inactive, just its switch.
                if (effect is LensDistortion ? effect.Active : param.Override) entries.Add(ToEntry($"{settings.Name}_{label}", param));
            }
        }
        return entries;
    }

    /// <summary>Makes a profile from such a list. Unknown keys are ignored.</summary>
    public static VolumeProfile Load(IEnumerable<VolumeKeyValue> entries)
    {
        var profile = new VolumeProfile();
        foreach (var entry in entries)
        {
            // The limit of 2 leaves further underscores in the label. "泛光_强度" gives two parts and
            // means a parameter; "泛光" gives one and means the switch.
            var key = entry.Key.Split('_', 2);
            // Without a match this yields a default pair, whose type is null.
            var (type, settings) = effects.FirstOrDefault(known => known.Value.Name == key[0]);
            if (type == null) continue;
            // Rows are value tuples, so an unknown label yields a default row with a null
            // function, which the pattern filters out. If a key occurs twice, the later entry
            // wins.
            if (key.Length == 1) profile.Get(type).Active = entry.BoolValue;
            else if (Array.Find(settings.Rows, row => row.Label == key[1]).Param is { } paramOf) Apply(entry, paramOf(profile.Get(type)));
        }
        return profile;
    }

    /// <summary>
    /// A row with a new kind of parameter needs a case here and in Apply, or Save throws as soon as
    /// it writes that row.
    /// </summary>
    static VolumeKeyValue ToEntry(string key, Param param) => param switch
    {
        Param<float> number => new() { Key = key, FloatValue = number.Value },
        Param<int> count => new() { Key = key, IntValue = count.Value },
        Param<bool> isOn => new() { Key = key, BoolValue = isOn.Value },
        Param<Vector4> color => new() { Key = key, ColorValue = ProtocalTools.Color32ToColor256(color.Value) },
        Param<Vector2> point => new() { Key = key, FloatValue = key.EndsWith(CenterX) ? point.Value.X : point.Value.Y },
        Param<TonemappingMode> mode => new() { Key = key, BoolValue = mode.Value == TonemappingMode.Filmic },
        Param<Texture?> texture => new() { Key = key, StrValue = texture.Value?.Name ?? NoTexture },
        _ => throw new NotSupportedException($"No entry carries a {param.GetType()}"),
    };

    static void Apply(VolumeKeyValue entry, Param param)
    {
        // Without the flag, a later Save would leave the parameter out, except for an active lens.
        param.Override = true;
        switch (param)
        {
            case Param<float> number: number.Value = entry.FloatValue; break;
            case Param<int> count: count.Value = entry.IntValue; break;
            case Param<bool> isOn: isOn.Value = entry.BoolValue; break;
            // A color entry without a ColorValue matches no case, so the parameter keeps its value
            // but is still marked as overridden.
            case Param<Vector4> color when entry.ColorValue != null: color.Value = ProtocalTools.Color256ToColor(entry.ColorValue); break;
            // Only one component is replaced, so the two center entries may come in either order:
            // X 0.3 and then Y 0.6 end as (0.3, 0.6).
            case Param<Vector2> point when entry.Key.EndsWith(CenterX): point.Value = point.Value with { X = entry.FloatValue }; break;
            case Param<Vector2> point: point.Value = point.Value with { Y = entry.FloatValue }; break;
            case Param<TonemappingMode> mode: mode.Value = entry.BoolValue ? TonemappingMode.Filmic : TonemappingMode.None; break;
            case Param<Texture?> texture:
                texture.Value = entry.StrValue == NoTexture ? null : CameraPostTools.LoadLookup(entry.StrValue);
                break;
        }
    }
}
