/*
 * Sets up the face view for brows and eyelids, where switching multi-selection stays unsent.
 */
namespace RuruzAdi;

/// <summary>The brows and eyelids.</summary>
sealed class ControlPanelHeadView() : ControlPanelFaceView(
    "CONTROL_PANEL_HEAD_VIEW_EVENT", "CONTROL_PANEL_HEAD_VIEW_EVENT", "CONTROL_PANEL_HEAD_VIEW_VALUE", Diagrams.Head, "切换至嘴部")
{
    protected override void SendMultiSelect() { }
}
