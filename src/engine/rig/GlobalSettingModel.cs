using Tovix3;

namespace RuruzAdi;

/// <summary>Program-wide settings that the menus can toggle.</summary>
public sealed class GlobalSettingModel : SceneSingleton<GlobalSettingModel>
{
    /// <summary>Whether selecting a handle or bone always switches the gizmo to the most suitable mode.</summary>
    public bool isAutoChangeCtrl { get; set; }
}
