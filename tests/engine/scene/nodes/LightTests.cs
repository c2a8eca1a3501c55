using Tovix.Platform;
using Tovix3;
using Xunit;

namespace Tovix.Tests;

public sealed class LightTests : SceneFileTest
{
    static LightCom Lights => LightCom.Get;

    static ArchiveLight Add(TXLightType kind, int number)
    {
        Send(Method.CreateLight, new CreateLight { LType = kind });
        Frames();
        return (ArchiveLight)Named(new[] { "spot_", "dir_", "point_" }[(int)kind] + number);
    }

    static LightNode[] Listed() => [.. Ask(Method.GetLightNodeList, new GetLightNodeList()).NodeList];

    [Fact]
    public void Every_setting_acts_and_reads_back_as_set() => Run(() =>
    {
        var light = Add(TXLightType.Spot, 1);
        var wanted = new LightNode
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
        Send(Method.EditLightNode, new EditLightNode { Node = wanted });
        Frames();
        var real = light.thisLight;
        Assert.Equal((LightKind.Point, 10, 6.75f, 89, LightShadows.Hard, false), (real.Kind, real.Intensity, real.Range, real.OuterAngle, real.Shadows, real.Enabled));
        Assert.Equal((36.6f, 1.5f, 0.4f), (MathF.Round(real.InnerAngle, 3), real.CookieSize, MathF.Round(real.ShadowStrength, 3)));
        (wanted.Name, wanted.Object) = ("point_1", light.index);
        Assert.Equal(wanted, Listed()[1]);

        (wanted.LType, wanted.Intensity) = (TXLightType.Directional, 500);
        wanted.Color = null;
        Send(Method.EditLightNode, new EditLightNode { Node = wanted });
        Frames();
        Assert.Equal((4, 255), (real.Intensity, Listed()[1].Color.B));
    });

    [Fact]
    public void Kinds_that_nobody_knows_change_nothing() => Run(() =>
    {
        Send(Method.CreateLight, new CreateLight { LType = (TXLightType)9 });
        Send(Method.EditLightNode, new EditLightNode { Node = new() { LType = (TXLightType)9, Shadows = (LightNode.Types.TXLightShadows)9 } });
        Frames();
        var light = Lights.GetLightIds().Single();
        Assert.Equal((LightKind.Directional, LightShadows.Soft, "dir_0"), (light.thisLight.Kind, light.thisLight.Shadows, light.Object.Name));
    });

    [Fact]
    public void Numbers_mean_one_light_whatever_its_kind() => Run(() =>
    {
        var (spot, point) = (Add(TXLightType.Spot, 1), Add(TXLightType.Point, 2));
        Assert.Equal(70, point.GetLightData().Range);
        spot.UpdateLightType(TXLightType.Point);   // the number comes back under whatever kind it dies
        spot.Delete();
        Frames();
        Add(TXLightType.Directional, 1);

        Save(File());
        Lights.DeleteLight("dir_0");
        Save(File("without the first"));
        Load(File("without the first"));
        Assert.Equal(["dir_1", "point_2"], Lights.GetLightIds().Select(static l => l.Object.Name).Order());
    });

    [Fact]
    public void Copies_and_files_keep_what_sliders_round() => Run(() =>
    {
        var sun = Lights.GetLightIds().Single();
        (sun.thisLight.Intensity, sun.Transform.Position) = (1.15f, new(1, 2, 3));
        Send(Method.CopyLight, new CopyLight());
        Send(Method.CopyLight, new CopyLight { LightIndex = 77 });
        Frames();
        Assert.Equal(["dir_0", "dir_1"], Lights.GetLightIds().Select(static l => l.Object.Name));
        Save(File());
        Load(File());
        Assert.All(Lights.GetLightIds(), static copy =>
        {
            Near(new(1, 2, 3), copy.Transform.Position);
            Assert.Equal(1.15f, copy.thisLight.Intensity, 4);
        });
    });

    [Fact]
    public void The_first_of_the_strongest_suns_is_the_main_light() => Run(() =>
    {
        foreach (var strength in (float[])[0.5f, 1.2f, 1.2f]) Lights.CreateLightObj(TXLightType.Directional)!.Get<Light>()!.Intensity = strength;
        Lights.GetLightIds()[0].thisLight.Intensity = 0;
        Assert.Same(Lights.GetLightIds()[2].thisLight, Lights.GetMainLight());
        foreach (var light in Lights.GetLightIds()) light.thisLight.Intensity = 0;
        Assert.Null(Lights.GetMainLight());
    });

    [Fact]
    public void The_sun_goes_around_with_the_sky() => Run(() =>
    {
        var sun = Lights.GetMainLight()!.Transform;
        Near(new(26, 230, 0), sun.Euler);
        Turn(25);
        Near(new(26, 320, 0), sun.Euler);
        Turn(0);
        Near(new(26, 230, 0), sun.Euler);

        static void Turn(float slider)
        {
            Send(Method.EditCameraNode, new EditCameraNode
            {
                CType = EditCameraNode.Types.CameraType.CurUse,
                OperType = EditCameraNode.Types.OperType.SetHdrAngle,
                OptValue = slider,
            });
            Frames();
        }
    });
}
