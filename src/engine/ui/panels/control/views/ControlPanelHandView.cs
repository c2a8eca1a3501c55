/*
 * Supplies the shared digit view with the hand's diagram and with sliders for five fingers and two
 * whole-hand movements. Types ties each caption to a rig type per side, and both reading and
 * posting go through TypeOf, so a slider reads back the same value that it writes.
 */
using Tovix3;

namespace RuruzAdi;

/// <summary>The fingers of one hand.</summary>
sealed class ControlPanelHandView()
    : ControlPanelDigitView("CONTROL_PANEL_HAND_VIEW_EVENT", "CONTROL_PANEL_HAND_VIEW_VALUE", "Hand", "手掌")
{
    // The rig's types for the little finger and the ring finger carry each other's names.
    static readonly OrderedDictionary<string, (FingerType Left, FingerType Right)> Types = new()
    {
        ["小指"] = (FingerType.l_ring, FingerType.r_ring),
        ["无名指"] = (FingerType.l_little, FingerType.r_little),
        ["中指"] = (FingerType.l_middle, FingerType.r_middle),
        ["食指"] = (FingerType.l_index, FingerType.r_index),
        ["拇指"] = (FingerType.l_thumb, FingerType.r_thumb),
        ["握合度"] = (FingerType.l_open_close, FingerType.r_open_close),
        ["开合度"] = (FingerType.l_in_out, FingerType.r_in_out),
    };

    protected override Diagram RightDiagram => Diagrams.Hand;
    protected override EditedPart PartOf(FKComponet figure) => figure.Hand(IsRight);
    /// <summary>
    /// The order of the entries in Types sets the rows, from the little finger at the bottom up to
    /// 开合度.
    /// </summary>
    protected override IEnumerable<string> Sliders => Types.Keys;

    protected override float ReadSlider(IKComponent rig, string slider) => rig.fk.GetFingerValue(TypeOf(slider), IsRight);
    protected override void PostSlider(string slider, float value) =>
        EventManager.Post(FKComponet.CHANGE_FINGERS, TypeOf(slider), value, IsRight);

    FingerType TypeOf(string slider) => IsRight ? Types[slider].Right : Types[slider].Left;
}
