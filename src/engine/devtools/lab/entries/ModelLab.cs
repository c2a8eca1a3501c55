using RuruzAdi;
using Tovix.Platform;
using Zarn;
using static RuruzAdi.VOLUME_EVENT;

namespace Tovix3;

/// <summary>The lab entry for the model view.</summary>
static class ModelLab
{
    public static void Open(LabScene lab)
    {
        DrawToolkitBackdrops(lab);
        ApplyEffects(lab);
        var events = new EventLine(lab, "Vignette and bloom change the picture; other effects only post events");
        events.Watch(SET_GRAIN, SET_CHROMATIC);
        events.Watch(SET_DOF, SET_COLOR_ADJUST, SET_COLOR_TONE_ALPHA);
        events.Watch(SET_COLOR_TONE);
        events.Watch(SET_COLOR_TONE_TOGGLE);
        events.Watch(SWITCH_VOLUME);
        events.Watch(UIEvent.SHOW_STARTVIEW);
        lab.ShowByEvent<ModelView>(UIEvent.SHOW_MODEL_VIEW, "Open window");
        SceneObject.All<ModelView>()[0].Object.Below<Toggle>()!.IsOn = true;   // the built-in model
        lab.Closed += static () => EventManager.Post(UIEvent.SHOW_FLOAT_WINDOW, false);
    }

    // The editor draws a grid and a background of its own instead.
    static void DrawToolkitBackdrops(LabScene lab)
    {
        Toolkit.FindOrCreateApp();
        ZarnSceneGrid.Get!.Initialize_SystemCall();
        ZarnSceneGrid.Get.Settings.IsVisible = false;
        ZarnSceneGrid.Get.LookAndFeel.LineColor = Look.Violet;   // to tell it from the editor's
        Drawing.SceneDrawn += Workbench.DrawBackdrops;
        lab.Closed += static () => Drawing.SceneDrawn -= Workbench.DrawBackdrops;
    }

    // The view sets values only. Which of them count is up to the scene's volume.
    static void ApplyEffects(LabScene lab) => lab.Listen(SWITCH_VOLUME, static (type, isOn) =>
    {
        if (type == VOLUME_TYPE.VIGNTTE)
        {
            var vignette = RenderModel.GetVolumeComponet<Vignette>();
            vignette.Active = vignette.Intensity.Override = vignette.Smoothness.Override = isOn;
        }
        else if (type == VOLUME_TYPE.BLOOM)
        {
            var bloom = RenderModel.GetVolumeComponet<Bloom>();
            bloom.Active = bloom.Intensity.Override = bloom.Threshold.Override = bloom.Scatter.Override = isOn;
        }
    });
}
