using Tovix3;

namespace RuruzAdi;

/// <summary>Settings of the whole program that the menus switch.</summary>
public sealed class GlobalSettingModel : SceneSingleton<GlobalSettingModel>
{
    /// <summary>Whoever takes a handle or bone gets the gizmo that suits it best, whatever was chosen before.</summary>
    public bool isAutoChangeCtrl { get; set; }
}
