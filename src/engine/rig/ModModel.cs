using Tovix3;

namespace RuruzAdi;

/// <summary>Settings of figures that the menus switch. Figures read them when they are made.</summary>
public sealed class ModModel : SceneSingleton<ModModel>
{
    /// <summary>Handles of spine, fingers and toes, and the bones of hands and feet.</summary>
    public bool isShowSpine { get; set; } = true;
    public bool isOpenFkLimit { get; set; }
}
