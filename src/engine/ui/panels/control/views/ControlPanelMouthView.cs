namespace RuruzAdi;

/// <summary>The lips, cheeks and jaw.</summary>
sealed class ControlPanelMouthView() : ControlPanelFaceView(
    "CONTROL_PANEL_MOUTH_VIEW_EVENT", "CONTROL_PANEL_MAIN_MOUTH_EVENT", "CONTROL_PANEL_MOUTH_VIEW_VALUE", Diagrams.Mouth, "切换至表情");
