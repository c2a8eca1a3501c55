/*
 * Listens for four effect events and writes their values into the effects that RenderModel
 * supplies. RenderModel edits the scene's own copy of the profile and adds an effect that is
 * missing. Only OnSwitchVolume accepts a scene without a volume; in the other handlers the look-up
 * throws.
 */
using System.Numerics;
using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Applies the effect events of the legacy panels to the scene's volume. Override flags are left unchanged.</summary>
public sealed class RenderManager : BaseManager
{
    const double FocusSeconds = 0.3;

    /// <summary>
    /// HALO has no entry, so switching it does nothing. A new RENDER_TYPE needs an entry here to
    /// take effect.
    /// </summary>
    internal static readonly Dictionary<RENDER_TYPE, Type> effects = new()
    {
        [RENDER_TYPE.DOF] = typeof(DepthOfField),
        [RENDER_TYPE.VIG] = typeof(Vignette),
        [RENDER_TYPE.LGG] = typeof(LiftGammaGain),
        [RENDER_TYPE.BLOOM] = typeof(Bloom),
        [RENDER_TYPE.CAB] = typeof(ChromaticAberration),
        [RENDER_TYPE.MOTION] = typeof(MotionBlur),
        [RENDER_TYPE.COLOR_ADJUST] = typeof(ColorAdjustments),
        [RENDER_TYPE.TONE] = typeof(Tonemapping),
        [RENDER_TYPE.WHITE_BALANCE] = typeof(WhiteBalance),
    };

    public override void BindEvent()
    {
        this.Listen(RENDER_EVENT.SWITCH_VOLUME, OnSwitchVolume);
        this.Listen(VOLUME_EVENT.SET_DOF_POINT, OnDof);
        this.Listen(VOLUME_EVENT.SET_VIG, SetVig);
        this.Listen(VOLUME_EVENT.SET_BLOOM, SetBloom);
    }

    void OnSwitchVolume(RENDER_TYPE type, bool isOn)
    {
        if (RenderModel.GetVolume() == null || !effects.TryGetValue(type, out var effect)) return;
        RenderModel.GetVolumeComponet(effect).Active = isOn;
    }

    void OnDof(Vector3 point)
    {
        LogTools.Log("设置 2dof");
        var focus = RenderModel.GetVolumeComponet<DepthOfField>().FocusDistance;
        var from = focus.Value;
        // The distance is measured once, when the event arrives, so later camera moves do not
        // change the focus.
        var to = Vector3.Distance(LayerCom.Get.mainCamera.Transform.Position, point);
        // Ends a running focus move, so that two tweens do not write the same value. The new one
        // starts from the distance reached so far.
        Tween.Stop(focus);
        Tween.Run(focus, FocusSeconds, t => focus.Value = float.Lerp(from, to, t));
    }

    void SetVig(float value, int type)
    {
        var vignette = RenderModel.GetVolumeComponet<Vignette>();
        // Other control indices change no value.
        if (type == 0) vignette.Intensity.Value = value;
        else if (type == 1) vignette.Smoothness.Value = value;
    }

    void SetBloom(float value, int type)
    {
        var bloom = RenderModel.GetVolumeComponet<Bloom>();
        if (type == 0) bloom.Intensity.Value = value;
        else if (type == 1) bloom.Threshold.Value = value;
        else if (type == 2) bloom.Scatter.Value = value;
    }
}
