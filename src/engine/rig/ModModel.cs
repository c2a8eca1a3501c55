using Tovix.Platform;
using Tovix3;

namespace RuruzAdi;

/// <summary>Figure settings that the menus can toggle. A figure reads them when it is created.</summary>
public sealed class ModModel : SceneSingleton<ModModel>
{
    /// <summary>Whether to show the spine, finger and toe handles and the bones of the hands and feet.</summary>
    public bool isShowSpine { get; set; } = true;
    public bool isOpenFkLimit { get; set; }
    /// <summary>Whether hair and clothes are simulated. The figures have no such bones yet.</summary>
    public bool isOpenFkPhysics { get; set; }
    /// <summary>The object that the older panels work on.</summary>
    public SceneObject? model { get; set; }
}
