/*
 * Tests how a VolumeStack blends the effects of several volumes into one result, and how a
 * VolumeProfile is read from JSON. Glow is an effect made for these tests, with one parameter of
 * each kind they need. Add puts it into a shared profile on a new scene object, and stack.Get then
 * returns the blended values. A parameter counts only if its effect is active and its own Override
 * is set.
 */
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
    public void Volumes_contribute_only_their_overridden_parameters() => Stage.Run(() =>
    {
        var stack = new VolumeStack();
        // The stack keeps filling this same object: the asserts below read new values from it
        // after a later Get.
        var result = stack.Get<Glow>();
        Assert.Equal((false, 0.5f, 4), (result.Active, result.Strength.Value, result.Steps.Value));

        Add(g =>
        {
            g.Active = true;
            g.Strength.Value = 0.8f;
            g.Strength.Override = true;
            g.Steps.Value = 7;
        });
        var second = Add(g =>
        {
            g.Active = true;
            g.Strength.Value = 0.1f;
            g.Strength.Override = true;
        });
        // This effect is not active, so it must not contribute.
        Add(g =>
        {
            g.Strength.Value = 1;
            g.Strength.Override = true;
        });
        // The later volume wins with 0.1 over 0.8. Steps stays at its default of 4, because the 7
        // was set without Override. Get stands first in the tuple so that result is read after the
        // update.
        Assert.Equal((true, 0.1f, 4), (stack.Get<Glow>().Active, result.Strength.Value, result.Steps.Value));

        second.Enabled = false;
        Assert.Equal(0.8f, stack.Get<Glow>().Strength.Value);

        // The private profile takes precedence while it is set, and values are clamped.
        second.Enabled = true;
        second.OwnProfile = new();
        second.OwnProfile.Get<Glow>().Active = true;
        second.OwnProfile.Get<Glow>().Strength.Override = true;
        second.OwnProfile.Get<Glow>().Strength.Value = 33;
        Assert.Equal(1, stack.Get<Glow>().Strength.Value);

        // A fixed value outranks the volumes: without it, removing the private profile would bring
        // back 0.1 from the shared one. Fixing 0.5 shows that a value equal to the default holds
        // as well.
        result.Strength.Fix(0.25f);
        second.OwnProfile = null;
        Assert.Equal(0.25f, stack.Get<Glow>().Strength.Value);
        result.Strength.Fix(0.5f);
        Assert.Equal(0.5f, stack.Get<Glow>().Strength.Value);
    });

    [Fact]
    public void Editing_a_parameter_that_is_not_overridden_keeps_the_version() => Stage.Run(() =>
    {
        var stack = new VolumeStack();
        stack.Get<Glow>();
        var volume = Add(g => g.Active = true);
        var glow = volume.Shared!.Get<Glow>();
        // Taken after the volume was added, so that only the edits below can change the version.
        var before = stack.Version;
        glow.Strength.Value = 0.9f;   // not overridden
        Assert.Equal(before, stack.Version);
        glow.Strength.Override = true;
        Assert.True(stack.Version > before);
    });

    [Fact]
    public void A_profile_file_overrides_the_parameters_it_lists()
    {
        LoggedErrors.Expect("broken is not an effect profile");
        // Read finds effects by their registered name, so this has to come first.
        VolumeProfile.Register<Glow>();
        var picture = new Texture("lut");
        // A bad or unknown entry costs only itself: "many" leaves Steps without override, and
        // "Nothing" and "Rain" are skipped. A color with three numbers gets an alpha of 1.
        // Textures are looked up by name through the callback.
        var profile = VolumeProfile.Read("test",
            """{"Glow": {"Strength": 0.75, "Color": [1, 0.5, 0], "Picture": "lut", "Steps": "many", "Nothing": 1}, "Rain": {}}""",
            name => name == "lut" ? picture : null)!;
        var glow = profile.Find<Glow>()!;
        Assert.True(glow.Active);
        Assert.Equal([true, false, true, false, true],
            new Param[] { glow.Strength, glow.Steps, glow.Color, glow.Round, glow.Picture }.Select(p => p.Override));
        Assert.Equal((0.75f, new Vector4(1, 0.5f, 0, 1), picture), (glow.Strength.Value, glow.Color.Value, glow.Picture.Value));
        // Here the structure itself is wrong, so the whole profile is refused.
        foreach (var broken in new[] { "", "[1]", "{\"Glow\": 3}" }) Assert.Null(VolumeProfile.Read("broken", broken, _ => null));
    }
}
