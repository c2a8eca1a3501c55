namespace Tovix3;

/// <summary>The looks that a figure can take: which materials its parts wear in each. Materials and textures by their names in its package.</summary>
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
    public List<TovixMaterialPartConfig> partMatConfig = [];
    public List<string> texs = [];
}

public sealed class TovixMaterialPartConfig
{
    public string partName = "";
    public string[] mats = [];
}
