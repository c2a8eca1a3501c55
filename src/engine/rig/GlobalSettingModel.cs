using Tovix3;

namespace RuruzAdi;

/// <summary>Program-wide settings that the menus can toggle.</summary>
public sealed class GlobalSettingModel : SceneSingleton<GlobalSettingModel>
{
    /// <summary>The handles that a figure shows: 0 for FK, 1 for IK and 2 for both.</summary>
    public int ikType { get; set; } = 2;
    /// <summary>The older gizmo type, from 1 to 3; 0 until one is chosen.</summary>
    public int gidzmoType { get; set; }
    /// <summary>The gizmo's space: 0 for world and 1 for local.</summary>
    public int coordType { get; set; } = 1;
    /// <summary>The gizmo's style: 0 for three axes and 1 for the simple one.</summary>
    public int controlStyle { get; set; }
    /// <summary>Whether selecting a handle or bone always switches the gizmo to the most suitable mode.</summary>
    public bool isAutoChangeCtrl { get; set; }
    /// <summary>The choices of the preferences view for new objects. The engine goes by <see cref="PreferenceSettingCom"/>.</summary>
    public bool isAutoSelect { get; set; }
    /// <inheritdoc cref="isAutoSelect"/>
    public bool isAutoBox { get; set; } = true;
}
