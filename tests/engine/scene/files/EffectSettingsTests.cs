/*
 * Checks how EffectSettings turns a VolumeProfile into a flat list of keyed entries and back. The
 * first test fills each effect in CameraPostTools.efNameDic through reflection and compares the
 * lists saved before and after a Load. The second pins which entries get listed, using Keys to
 * join them in the order of the list. An entry whose key has no underscore stands for an effect,
 * and one with an underscore for a parameter of that effect.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;
using Tovix3.Tools;
using Xunit;

namespace Tovix.Tests;

public sealed class EffectSettingsTests
{
    static string Keys(VolumeProfile profile) => string.Join(' ', EffectSettings.Save(profile).Select(static entry => entry.Key));

    [Fact]
    public void Effects_survive_as_named_settings()
    {
        var profile = new VolumeProfile();
        foreach (var type in CameraPostTools.efNameDic.Values)
        {
            var effect = profile.Get(type);
            // Bloom alone is inactive, so that both states have to survive the round trip.
            effect.Active = type != typeof(Bloom);
            foreach (var field in type.GetFields().Where(static field => field.FieldType.IsSubclassOf(typeof(Param))))
            {
                var param = (Param)field.GetValue(effect)!;
                param.Override = true;
                // Parameters of other types get no value here, so three of them are set by name
                // below.
                if (param is Param<float> number) number.Value = 0.25f;
                if (param is Param<Vector4> color) color.Value = new(0, 1, 0, 1);
                if (param is Param<int> count) count.Value = 4;
            }
        }
        profile.Get<Vignette>().Center.Value = new(0.1f, 0.9f);
        profile.Get<Vignette>().Rounded.Value = true;
        profile.Get<Tonemapping>().Mode.Value = TonemappingMode.Filmic;

        var saved = EffectSettings.Save(profile);
        Assert.Equal(saved, EffectSettings.Save(EffectSettings.Load(saved)));
        Assert.Equal(18, saved.Count(static entry => !entry.Key.Contains('_')));
        // A two-part parameter is saved as one entry per axis.
        Assert.Equal(0.9f, saved.Single(static entry => entry.Key == "暗角_Y中心").FloatValue);
        Assert.Equal(4, saved.Single(static entry => entry.Key == "泛光_迭代次数").IntValue);
    }

    [Fact]
    public void Only_overridden_parameters_are_listed_except_those_of_an_active_lens()
    {
        var profile = new VolumeProfile();
        profile.Get<Bloom>().Tint.Override = true;
        // Fetching the effect is enough to list its name, but not its parameters while it is
        // inactive.
        profile.Get<LensDistortion>();
        Assert.Equal("泛光 泛光_颜色 镜头", Keys(profile));
        profile.Get<LensDistortion>().Active = true;
        string[] lens = ["强度", "强度MAX", "强度MIN", "缩放", "缩放MAX", "缩放MIN"];
        Assert.Equal("泛光 泛光_颜色 镜头" + string.Concat(lens.Select(static label => " 镜头_" + label)), Keys(profile));
        Assert.Empty(EffectSettings.Load([new() { Key = "unknown_强度" }]).Effects);
    }
}
