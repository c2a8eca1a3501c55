/*
 * Checks the lights of a scene: their settings, numbers, copies, replacement and the choice of the
 * main light. A scene starts with one directional light, dir_0, so lights that a test adds are
 * numbered from 1. Settings travel as LightNode messages in slider units, which the program
 * converts to the values of the light component, and the tests compare both sides. The numbers are
 * shared by all light types, and only the prefix of the name depends on the type.
 */
using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class LightTests : SceneFileTest
{
    /// <summary>
    /// Uses the enum value as an index into the prefixes, so their order must match the enum. The
    /// caller states the expected number, and the lookup by name fails to find the light if another
    /// was given.
    /// </summary>
    static ArchiveLight Add(TXLightType kind, int number)
    {
        Send(Method.CreateLight, new CreateLight { LType = kind });
        Frames();
        return (ArchiveLight)Named(new[] { "spot_", "dir_", "point_" }[(int)kind] + number);
    }

    static LightNode[] ListLights() => [.. Ask(Method.GetLightNodeList, new GetLightNodeList()).NodeList];

    [Fact]
    public void Every_setting_is_applied_and_read_back() => Run(() =>
    {
        var light = Add(TXLightType.Spot, 1);
        var settings = new LightNode
        {
            LightIndex = 1,
            LType = TXLightType.Point,
            Color = new() { R = 10, G = 127, B = 255, A = 255 },
            Intensity = 50,
            Range = 25,
            SpotAngle = 50,
            InnerSpotAngle = 20,
            CookieSize = 75,
            Shadows = LightNode.Types.TXLightShadows.Hard,
            ShadowStrength = 40,
        };
        Send(Method.EditLightNode, new EditLightNode { Node = settings });
        Frames();
        var component = light.thisLight;
        // Slider values become component values: intensity 50 gives 10, range 25 gives 6.75 and
        // outer angle 50 gives 89. The type changes from spot to point in the same edit.
        Assert.Equal((LightKind.Point, 10, 6.75f, 89, LightShadows.Hard, false),
            (component.Kind, component.Intensity, component.Range, component.OuterAngle, component.Shadows, component.Enabled));
        Assert.Equal((36.6f, 1.5f, 0.4f),
            (MathF.Round(component.InnerAngle, 3), component.CookieSize, MathF.Round(component.ShadowStrength, 3)));
        // The two fields that were not sent are filled in for the comparison. The name has the new
        // type's prefix but keeps number 1; entry 0 of the list is dir_0.
        settings.Name = "point_1";
        settings.Object = light.index;
        Assert.Equal(settings, ListLights()[1]);

        settings.LType = TXLightType.Directional;
        settings.Intensity = 500;
        // A missing colour must leave the old one in place, so blue still reads 255. Intensity 500
        // comes out as 4 on a directional light.
        settings.Color = null;
        Send(Method.EditLightNode, new EditLightNode { Node = settings });
        Frames();
        Assert.Equal((4, 255), (component.Intensity, ListLights()[1].Color.B));
    });

    [Fact]
    public void A_new_lamp_can_shine_further_than_one_from_an_older_file() => Run(() =>
    {
        var light = Add(TXLightType.Spot, 1);
        var settings = light.curNode;
        // On the wide scale of a new lamp, slider 100 gives an intensity of 200. Without the wide
        // scale the same slider value gives 20.
        settings.Intensity = 100;
        light.curNode = settings;
        Assert.Equal(200, light.thisLight.Intensity);
        Assert.Equal(settings, light.curNode);
        settings.IsWideScale = false;   // the field is missing in older files
        light.curNode = settings;
        Assert.Equal((20, 0), (light.thisLight.Intensity, light.thisLight.Rim));
    });

    [Theory]
    [InlineData("7"), InlineData("Spot,Point"), InlineData("lamp")]
    public void Only_a_light_can_take_the_place_of_a_light(string id) => Run(() =>
    {
        Send(Method.ReplaceObject, new ReplaceObject { Id = id, Object = Add(TXLightType.Spot, 1).index });
        Frames();
        Assert.DoesNotContain(Received, static command => command.Main == Method.ReplaceObject);
        Assert.Equal(TXLightType.Spot, ((ArchiveLight)Named("spot_1")).GetTXLightType());
    });

    [Fact]
    public void A_lamp_that_is_replaced_by_a_sun_does_not_dazzle() => Run(() =>
    {
        var light = Add(TXLightType.Point, 1);
        var brightness = light.curNode.Intensity;
        Select(light);
        Send(Method.ReplaceObject, new ReplaceObject
        {
            OperType = ReplaceObject.Types.OperType.ReplaceLight,
            Id = nameof(TXLightType.Directional),
        });
        Frames(2);
        // The slider value stays the same while the intensity is converted anew for a directional
        // light, giving 0.76. Redo must arrive at that value too.
        Assert.Equal((LightKind.Directional, 0.76f), (light.thisLight.Kind, light.thisLight.Intensity));
        Assert.Equal(brightness, light.curNode.Intensity);
        Undo();
        Redo();
        Assert.Equal(0.76f, light.thisLight.Intensity);
    });

    [Fact]
    public void Unknown_light_and_shadow_types_are_ignored() => Run(() =>
    {
        Send(Method.CreateLight, new CreateLight { LType = (TXLightType)9 });
        // Without an index the edit goes to light 0. Its undefined types must leave dir_0 as it
        // was, and the creation above must have added nothing.
        Send(Method.EditLightNode, new EditLightNode
        {
            Node = new() { LType = (TXLightType)9, Shadows = (LightNode.Types.TXLightShadows)9 },
        });
        Frames();
        var light = LightCom.Get.GetLightIds().Single();
        Assert.Equal((LightKind.Directional, LightShadows.Soft, "dir_0"),
            (light.thisLight.Kind, light.thisLight.Shadows, light.Object.Name));
    });

    [Fact]
    public void Light_numbers_are_unique_across_types_and_survive_a_load() => Run(() =>
    {
        var spot = Add(TXLightType.Spot, 1);
        var point = Add(TXLightType.Point, 2);
        Assert.Equal(70, point.GetLightData().Range);
        spot.UpdateLightType(TXLightType.Point);   // the number must be released even after a type change
        spot.Delete();
        Frames();
        Add(TXLightType.Directional, 1);

        Save(File());
        // Leaves a gap at 0 before saving, so loading must restore the stored numbers instead of
        // counting from the start or adding a default dir_0.
        LightCom.Get.DeleteLight("dir_0");
        Save(File("without the first"));
        Load(File("without the first"));
        Assert.Equal(["dir_1", "point_2"], LightCom.Get.GetLightIds().Select(static l => l.Object.Name).Order());
    });

    [Fact]
    public void Copies_and_files_keep_more_precision_than_the_sliders() => Run(() =>
    {
        var sun = LightCom.Get.GetLightIds().Single();
        sun.thisLight.Intensity = 1.15f;
        sun.Transform.Position = new(1, 2, 3);
        Send(Method.CopyLight, new CopyLight());
        // No light has number 77, so this request must add nothing; the one before it, without an
        // index, copies light 0.
        Send(Method.CopyLight, new CopyLight { LightIndex = 77 });
        Frames();
        Assert.Equal(["dir_0", "dir_1"], LightCom.Get.GetLightIds().Select(static l => l.Object.Name));
        Save(File());
        Load(File());
        Assert.All(LightCom.Get.GetLightIds(), static copy =>
        {
            Near(new(1, 2, 3), copy.Transform.Position);
            Assert.Equal(1.15f, copy.thisLight.Intensity, 4);
        });
    });

    [Fact]
    public void The_main_light_is_the_first_of_the_brightest_directional_lights() => Run(() =>
    {
        // The new lights take places 1 to 3 with 0.5, 1.2 and 1.2. The first light is then
        // darkened, so places 2 and 3 tie and the earlier one wins.
        foreach (var strength in (float[])[0.5f, 1.2f, 1.2f])
            LightCom.Get.CreateLightObj(TXLightType.Directional)!.Get<Light>()!.Intensity = strength;
        LightCom.Get.GetLightIds()[0].thisLight.Intensity = 0;
        Assert.Same(LightCom.Get.GetLightIds()[2].thisLight, LightCom.Get.GetMainLight());
        // A light with intensity 0 does not qualify, so there is no main light when all are dark.
        foreach (var light in LightCom.Get.GetLightIds()) light.thisLight.Intensity = 0;
        Assert.Null(LightCom.Get.GetMainLight());
    });

    [Fact]
    public void Turning_the_sky_of_one_camera_leaves_the_sun_that_all_cameras_share() => Run(() =>
    {
        var sun = LightCom.Get.GetMainLight()!.Transform;
        var before = sun.Euler;
        Send(Method.EditCameraNode, new EditCameraNode
        {
            CType = EditCameraNode.Types.CameraType.CurUse,
            OperType = EditCameraNode.Types.OperType.SetHdrAngle,
            OptValue = 25,
        });
        Frames();
        // Slider value 25 turns the sky by 90 degrees, a quarter of a full turn, while the shared
        // sun keeps its angles.
        Assert.Equal(90, Drawing.Surroundings.Sky!.Get<float>("_Rotation"));
        Near(before, sun.Euler);
    });

    [Fact]
    public void A_grouped_main_light_is_still_the_main_light_after_loading() => Run(() =>
    {
        var suns = LightCom.Get.GetLightIds();
        suns.Add(LightCom.Get.CreateLightObj(TXLightType.Directional)!.Get<ArchiveLight>()!);
        foreach (var sun in suns) sun.thisLight.Intensity = 1.2f;
        // The suns are equally bright, so only their order decides. The unusual angles make the
        // first one recognisable after loading, although it now lies in a group.
        suns[0].Transform.Euler = new(50, 77, 0);
        AssetsCom.Get.AddGroup()!.Get<ArchiveGroup>()!.AddToGroup(suns[0]);
        SaveAndReload();
        var main = LightCom.Get.GetMainLight()!;
        Near(new(50, 77, 0), main.Transform.Euler);
        // The main light must also have the lowest Rank of all, so both ways of ordering the
        // lights agree after loading.
        Assert.Same(main, LightCom.Get.GetLightIds().MinBy(static light => light.thisLight.Rank)!.thisLight);
    });
}
