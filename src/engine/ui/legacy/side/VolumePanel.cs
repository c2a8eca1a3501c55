/*
 * Builds two sliders for the sky and one toggle for each entry of effects. The sliders write
 * straight to the sky's material, while a toggle posts SWITCH_VOLUME with its effect type.
 * UpdateView goes the other way and sets the controls from the scene's volume and the material. If
 * the volume or the sky is missing, the controls that depend on it keep what they last showed.
 */
using Tovix.Platform;
using Tovix3;
using static RuruzAdi.PanelTools;

namespace RuruzAdi;

/// <summary>Sets the sky's exposure and rotation, and switches the scene-wide effects. Its lists only show tips.</summary>
public sealed class VolumePanel : PopupPanel
{
    const float MaxExposure = 8;

    /// <summary>
    /// The order here is the order on the panel. Each type must also be found in
    /// RenderManager.effects, where CheckVolumeStatus looks it up.
    /// </summary>
    static readonly (RENDER_TYPE Type, string Caption)[] effects =
    [
        (RENDER_TYPE.DOF, "景深"),
        (RENDER_TYPE.VIG, "暗角"),
        (RENDER_TYPE.LGG, "色阶"),
        (RENDER_TYPE.BLOOM, "辉光"),
        (RENDER_TYPE.CAB, "色差"),
        (RENDER_TYPE.MOTION, "运动模糊"),
        (RENDER_TYPE.COLOR_ADJUST, "色彩调整"),
        (RENDER_TYPE.TONE, "色调映射"),
        (RENDER_TYPE.WHITE_BALANCE, "白平衡"),
    ];

    readonly Dictionary<RENDER_TYPE, Toggle> toggleDict = [];
    SliderRow exposure = null!;
    SliderRow rotation = null!;

    static VolumePanel() => LegacyWindow.RegisterLow<VolumePanel>();

    protected override void Init()
    {
        rect.Toolbar("全局",
            TipList("全局风格", "写实风格", "卡通风格"),
            TipList("全局材质", "xxx", "xx", "xxx"),
            static row => row.Toggle("全局效果", cells: 2).Changed += static _ => EventManager.Tips("全局效果"),
            TipList("全局滤镜", "漫画", "风格", "胶片", "黑白", "影视"),
            TipList("全局渲染", "渲染质量"));
        exposure = new(rect, "天空曝光", MaxExposure, digits: 2);
        exposure.Changed += OnSliderSky;
        rotation = new(rect, "天空旋转", max: 360, digits: 0);
        rotation.Changed += OnSliderSkyRotate;
        // Three toggles share a row, so the nine effects fill three rows and a tenth would start a
        // fourth.
        foreach (var line in effects.Chunk(3))
        {
            var row = rect.Row();
            foreach (var (type, caption) in line)
            {
                toggleDict[type] = row.Toggle(caption, cells: 2).Slim();
                toggleDict[type].Changed += isOn => OnToggleVolume(type, isOn);
            }
        }
    }

    protected override void UpdateView()
    {
        // Comes before the sky test, whose return would otherwise leave the toggles stale in a
        // scene without a sky.
        CheckVolumeStatus();
        if (Drawing.Surroundings.Sky is not { } sky) return;
        exposure.Show(sky.Get<float>("_Exposure"));
        // Cut to whole degrees just as OnSliderSkyRotate does when writing: 359.7 shows as 359,
        // where rounding would give 360.
        rotation.Show(MathF.Truncate(sky.Get<float>("_Rotation")));
    }

    // The environment lighting follows the sky's material by itself.
    public static void OnSliderSky(float value) => Drawing.Surroundings.Sky?.Set("_Exposure", value);
    public static void OnSliderSkyRotate(float degrees) => Drawing.Surroundings.Sky?.Set("_Rotation", MathF.Truncate(degrees));

    public static void OnToggleVolume(RENDER_TYPE type, bool isOn)
    {
        // While the main camera's object is inactive, a click changes only the toggle. If the
        // scene has a volume, the next UpdateView sets the toggle back to the effect's real state.
        if (LayerCom.Get.mainCamera.Object.Active) EventManager.Post(RENDER_EVENT.SWITCH_VOLUME, type, isOn);
    }

    /// <summary>Shows which effects are active. Those that the scene's volume lacks are added to it, inactive.</summary>
    public void CheckVolumeStatus()
    {
        if (RenderModel.GetVolume() == null) return;
        foreach (var (type, toggle) in toggleDict) toggle.SetSilently(RenderModel.GetVolumeComponet(RenderManager.effects[type]).Active);
    }
}
