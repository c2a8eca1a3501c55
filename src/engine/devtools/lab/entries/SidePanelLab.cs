/*
 * Opens the editor's side panels inside the lab, preparing for each one the scene state that it
 * works on. Most entries wait for a figure through AddFigure and show their panel in the callback.
 * The two light entries share ShowOnSpotLight, which selects a new spot light, shows the panel and
 * then lets AnnounceLights feed it events. TestPages differs in that its lab object has to live
 * through a scene load before a coroutine opens the page.
 */
using System.Numerics;
using RuruzAdi;
using Tovix.Platform;
using static Tovix3.EditCameraNode.Types;
using static Tovix3.Native.NativeBridge;

namespace Tovix3;

/// <summary>The lab entries for the side panels.</summary>
static class SidePanelLab
{
    public static void Lights(LabScene lab)
    {
        var bloom = RenderModel.GetVolumeComponet<Bloom>();
        // Only the switches are set here, and the values of the three parameters stay as they
        // were.
        bloom.Active = bloom.Intensity.Override = bloom.Threshold.Override = bloom.Scatter.Override = true;
        ShowOnSpotLight<RuruzAdi.LightPanel>(lab);
    }

    public static void OlderLights(LabScene lab) => ShowOnSpotLight<LightView>(lab);

    static void ShowOnSpotLight<T>(LabScene lab) where T : LightForm => lab.AddFigure(figure =>
    {
        var spot = LightCom.Get.CreateLightObj(TXLightType.Spot)!.Get<ArchiveLight>()!;
        spot.Transform.Position = new(0.6f, 1.9f, 1.2f);
        spot.Transform.LookAt(new(0, 1.1f, 0));
        // The panel must be shown before AnnounceLights runs, because the cookie texture is posted
        // just once, straight away, and a panel shown later would miss it.
        lab.SelectThen(spot, () =>
        {
            lab.Show<T>();
            AnnounceLights(lab, figure);
        });
    });

    /// <summary>Posts the events that the light panels listen to, which the editor itself never does.</summary>
    static void AnnounceLights(LabScene lab, Humanoid figure)
    {
        var cookie = new Texture(Blinds(), name: "blinds");
        EventManager.Post(UIEvent.ON_GET_TEXTURE, cookie);
        (ArchiveLight? Light, int Count) known = default;
        lab.EachFrame(figure, () =>
        {
            var lights = LightCom.Get.GetLightIds();
            // A selected light wins, then the light announced last if it is still alive, then the
            // first in the list. So selecting the figure after light A keeps A in the panel, and
            // destroying A moves on to the first remaining light.
            var shown = ArchiveCom.SelectedNode as ArchiveLight ?? (known.Light.Alive() ? known.Light : lights.FirstOrDefault());
            // Posts only when the light or the number of lights changes: going from (A, 1) to (A,
            // 2) posts again for A, while an idle frame posts nothing.
            if (shown == null || known == (shown, lights.Count)) return;
            known = (shown, lights.Count);
            EventManager.Post(LIGHT_EVENT.UPDATE_LIGHT_UI, shown);
        });
    }

    static Pixels Blinds()
    {
        const int SizePx = 64;
        const int SlatPx = 4;
        var image = new Pixels(SizePx, SizePx);
        // Rows 0 to 3 are white, rows 4 to 7 opaque black, and so on, which gives 8 pairs of slats
        // over the 64 rows.
        for (var y = 0; y < SizePx; y++)
            for (var x = 0; x < SizePx; x++)
                image[x, y] = y / SlatPx % 2 == 0 ? Vector4.One : Vector4.UnitW;
        return image;
    }

    public static void Preferences(LabScene lab) => lab.AddSelectedFigure(_ => lab.ShowWithButton<PreferencesView>());

    public static void Outline(LabScene lab) => lab.AddFigure(_ =>
    {
        ObjectLab.AddGroup();
        lab.Show<OutlinePanel>();
    });

    public static void Assist(LabScene lab) => lab.AddFigure(_ =>
    {
        Send(Method.EditCameraNode, new EditCameraNode { CType = CameraType.CurUse, OperType = OperType.SetIsShowBg, OptBool = true });
        lab.Show<AssistPanel>();
    });

    // The toggles only switch effects on and off, and an effect with default values changes nothing.
    public static void Volume(LabScene lab) => lab.AddFigure(_ =>
    {
        Set(RenderModel.GetVolumeComponet<DepthOfField>().FocusDistance, 0.8f);
        Set(RenderModel.GetVolumeComponet<Vignette>().Intensity, 0.5f);
        Set(RenderModel.GetVolumeComponet<LiftGammaGain>().Gain, new(1, 0.85f, 0.7f, 0.2f));
        Set(RenderModel.GetVolumeComponet<Bloom>().Intensity, 3);
        Set(RenderModel.GetVolumeComponet<Bloom>().Threshold, 0.5f);
        Set(RenderModel.GetVolumeComponet<ChromaticAberration>().Intensity, 1);
        Set(RenderModel.GetVolumeComponet<MotionBlur>().Intensity, 1);
        Set(RenderModel.GetVolumeComponet<ColorAdjustments>().Saturation, -100);
        Set(RenderModel.GetVolumeComponet<WhiteBalance>().Temperature, 60);
        lab.Show<VolumePanel>();

        // Value and Override are written together, while the effect's own Active flag is left
        // alone.
        static void Set<T>(Param<T> param, T value)
        {
            param.Value = value;
            param.Override = true;
        }
    });

    /// <summary>Choosing a page only reloads the scene. The entry outlives that, and opens the page in the new scene.</summary>
    public static void TestPages(LabScene lab)
    {
        lab.ShowWithButton<TestPanel>();
        if (Tovix3TestCom.Get is not { } harness) return;
        // The lab object must survive the load, or nothing would be left to run OpenPage's
        // coroutine.
        lab.Object.Persistent = true;
        SceneCom.Get.finLoadScene += OpenPage;
        // SceneCom holds the handler, so it has to be removed on closing, or later loads would
        // still call into a closed entry.
        lab.Closed += () => SceneCom.Get.finLoadScene -= OpenPage;

        void OpenPage(string scene) => lab.Start(OpenOnceLoaded(harness));
    }

    static IEnumerator<Wait> OpenOnceLoaded(Tovix3TestCom harness)
    {
        const double SetUpSeconds = 0.2;   // The harness chooses the new scene's camera first.
        yield return Wait.Seconds(SetUpSeconds);
        harness.Start(harness.ShowTestPage());
    }
}
