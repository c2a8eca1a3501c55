using System.Numerics;
using Xunit;

namespace Tovix.Platform.Tests;

public class VolumeTests
{
    enum Kind { Soft, Hard }

    sealed class Glow : VolumeEffect
    {
        public Param<float> Strength = new(0.5f, 0, 1);
        public Param<int> Steps = new(4, 1, 9);
        public Param<Vector4> Color = new(Vector4.One);
        public Param<bool> Round = new(false);
        public Param<Texture?> Picture = new(null);
    }

    static Volume Add(Action<Glow> set)
    {
        var profile = new VolumeProfile();
        set(profile.Get<Glow>());
        return new SceneObject().Add<Volume>(v => v.Shared = profile);
    }

    [Fact]
    public void Volumes_overlay_each_other_by_what_they_override() => Stage.Run(() =>
    {
        var stack = new VolumeStack();
        var result = stack.Get<Glow>();
        Assert.Equal((false, 0.5f, 4), (result.Active, result.Strength.Value, result.Steps.Value));

        Add(g => (g.Active, g.Strength.Value, g.Strength.Override, g.Steps.Value) = (true, 0.8f, true, 7));
        var second = Add(g => (g.Active, g.Strength.Value, g.Strength.Override) = (true, 0.1f, true));
        Add(g => (g.Strength.Value, g.Strength.Override) = (1, true));   // not active
        Assert.Equal((true, 0.1f, 4), (stack.Get<Glow>().Active, result.Strength.Value, result.Steps.Value));

        second.Enabled = false;
        Assert.Equal(0.8f, stack.Get<Glow>().Strength.Value);

        // The own profile wins while it is set, and values clamp.
        second.Enabled = true;
        second.OwnProfile = new();
        (second.OwnProfile.Get<Glow>().Active, second.OwnProfile.Get<Glow>().Strength.Override, second.OwnProfile.Get<Glow>().Strength.Value) = (true, true, 33);
        Assert.Equal(1, stack.Get<Glow>().Strength.Value);

        result.Strength.Fix(0.25f);
        second.OwnProfile = null;
        Assert.Equal(0.25f, stack.Get<Glow>().Strength.Value);
    });

    [Fact]
    public void What_changes_nothing_is_no_change() => Stage.Run(() =>
    {
        var stack = new VolumeStack();
        stack.Get<Glow>();
        var volume = Add(g => g.Active = true);
        var glow = volume.Shared!.Get<Glow>();
        var before = stack.Version;
        glow.Strength.Value = 0.9f;   // not overridden
        Assert.Equal(before, stack.Version);
        glow.Strength.Override = true;
        Assert.True(stack.Version > before);
    });

    [Fact]
    public void A_profile_file_names_what_is_overridden()
    {
        LoggedErrors.Expect("broken is not an effect profile");
        VolumeProfile.Know<Glow>();
        var picture = new Texture("lut");
        var profile = VolumeProfile.Read("test", """{"Glow": {"Strength": 0.75, "Color": [1, 0.5, 0], "Picture": "lut", "Steps": "many", "Nothing": 1}, "Rain": {}}""",
            name => name == "lut" ? picture : null)!;
        var glow = profile.Find<Glow>()!;
        Assert.True(glow.Active);
        Assert.Equal([true, false, true, false, true], new Param[] { glow.Strength, glow.Steps, glow.Color, glow.Round, glow.Picture }.Select(p => p.Override));
        Assert.Equal((0.75f, new Vector4(1, 0.5f, 0, 1), picture), (glow.Strength.Value, glow.Color.Value, glow.Picture.Value));
        foreach (var broken in new[] { "", "[1]", "{\"Glow\": 3}" }) Assert.Null(VolumeProfile.Read("broken", broken, _ => null));
    }
}
