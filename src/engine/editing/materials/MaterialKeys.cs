namespace Tovix3;

/// <summary>The keys of <see cref="MaterialKeyValue"/>. Hosts and saved files depend on them.</summary>
public static class MaterialKeys
{
    /// <summary>Only in operations: puts on the whole profile.</summary>
    public const string Profile = "材质";
    /// <summary>Empty for the part's own texture.</summary>
    public const string Texture = "贴图";
    /// <summary>Occurs once for each texture that the part can take.</summary>
    public const string AvailableTexture = "可用贴图";
    public const string Color = "颜色";
    public const string Metallic = "金属度";
    public const string Smoothness = "光滑度";
    public const string UvOffset = "UV偏移";
    public const string UvScale = "UV缩放";

    /// <summary>The value of <see cref="Texture"/> that leaves the plain colour.</summary>
    public const string NoTexture = "None";
}
