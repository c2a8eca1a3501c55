/*
 * Builds the page for the post effects from the Effects table: a list of captions on one side and
 * a panel of controls per effect on the other. Choosing a caption activates that effect's panel
 * and deactivates the rest. Nothing is read back, so the controls don't follow changes made
 * elsewhere. Dial sliders pass their value with the dial's index to the effect's Post, which turns
 * them into an event.
 */
using System.Numerics;
using Tovix.Platform;
using static RuruzAdi.VOLUME_EVENT;

namespace RuruzAdi;

// The controls of the post effects. They only post events.
public sealed partial class ModelView
{
    const float DialMax = 100;
    const int EffectCells = 2;

    /// <param name="Post">Receives a dial's value, from 0 to 100, and its index.</param>
    sealed record Effect(VOLUME_TYPE Type, string Caption, string[] Dials, Action<float, int> Post);

    /// <summary>
    /// The order of the captions in Dials fixes the index that is posted, so bloom's threshold is
    /// dial 1. Vignette, bloom, grain and chromatic aberration are scaled down, turning 50 into
    /// 0.5, while depth of field and colour adjustment are posted as 0 to 100.
    /// </summary>
    static readonly Effect[] Effects =
    [
        new(VOLUME_TYPE.VIGNTTE, "暗角", ["强度", "平滑"], static (value, dial) => EventManager.Post(SET_VIG, value / DialMax, dial)),
        new(VOLUME_TYPE.BLOOM, "泛光", ["强度", "阈值", "扩散"], static (value, dial) => EventManager.Post(SET_BLOOM, value / DialMax, dial)),
        new(VOLUME_TYPE.DOF, "景深", ["焦距", "光圈"], static (value, dial) => EventManager.Post(SET_DOF, value, dial)),
        new(VOLUME_TYPE.GRAIN, "颗粒", ["强度"], static (value, _) => EventManager.Post(SET_GRAIN, value / DialMax)),
        new(VOLUME_TYPE.CHROMATINC, "色差", ["强度"], static (value, _) => EventManager.Post(SET_CHROMATIC, value / DialMax)),
        new(VOLUME_TYPE.COLOR_ADJUST, "调色", ["曝光", "对比", "饱和"], static (value, dial) => EventManager.Post(SET_COLOR_ADJUST, value, dial)),
        new(VOLUME_TYPE.COLORTONE, "色调", ["平衡"], static (value, dial) => EventManager.Post(SET_DOF, value, dial)),
    ];

    static void BuildVolumePanel(RectNode page)
    {
        var columns = page.Row();
        columns.Get<Stack>()!.Align = StackAlign.End;
        var list = new ChoiceList(columns, EffectCells, Effects.Length);
        var panels = Effects.ToDictionary(static effect => effect, effect => BuildEffect(columns, effect));
        list.Show(Effects, static effect => effect.Caption, Choose, chosen: 0);
        // Brings the panels in line with the entry 0 that the list shows as chosen.
        Choose(Effects[0]);

        void Choose(Effect chosen)
        {
            foreach (var (effect, panel) in panels) panel.Object.Active = effect == chosen;
        }
    }

    static RectNode BuildEffect(RectNode parent, Effect effect)
    {
        const int Width = Cells - EffectCells;
        var panel = parent.Row(column: true);
        panel.SwitchLine("启用", Width).Changed += isOn => EventManager.Post(SWITCH_VOLUME, effect.Type, isOn);
        // The slider yields a fraction, so 0.25 reaches Post as 25.
        foreach (var (index, caption) in effect.Dials.Index()) AddSlider(caption).Changed += part => effect.Post(part * DialMax, index);
        // The colour tone goes on with a tint switch, a strength slider that posts its fraction
        // unscaled, and a wheel whose alpha is dropped.
        if (effect.Type != VOLUME_TYPE.COLORTONE) return panel;

        panel.SwitchLine("着色", Width).Changed += static isOn => EventManager.Post(SET_COLOR_TONE_TOGGLE, isOn, 0);
        AddSlider("浓度").Changed += static part => EventManager.Post(SET_COLOR_TONE_ALPHA, part, 0);
        ColorWindow.AddWheel(panel).Picked += static color => EventManager.Post(SET_COLOR_TONE, color.AsVector3(), 0);
        return panel;

        Slider AddSlider(string caption)
        {
            var row = panel.Row();
            row.Line(caption, cells: 1);
            // Of the 6 cells the effect list takes 2; the caption takes 1 of the remaining 4 and
            // leaves 3 to the slider.
            return row.Slider(Width - 1).Slim();
        }
    }
}
