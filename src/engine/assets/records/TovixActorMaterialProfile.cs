namespace Tovix3;

/// <summary>
/// A figure's material variants: the materials that each part uses in each variant. Materials and textures are referenced by their
/// names in the package.
/// </summary>
public sealed class TovixActorMaterialProfile
{
    public string resourceName = "";
    public List<TovixActorPartsConfig> partsConfig = [];
    public List<TovixMaterialProfile> materialProfiles = [];
}

public sealed class TovixActorPartsConfig
{
    public string partName = "";
    public string[] jointsName = [];
}

public sealed class TovixMaterialProfile
{
    public string profileName = "";
    /// <summary>What the menus call the profile. Without it they show its name.</summary>
    public string title = "";
    public List<TovixMaterialPartConfig> partMatConfig = [];
    public List<string> texs = [];
}

public sealed class TovixMaterialPartConfig
{
    public string partName = "";
    public string[] mats = [];
}
