using VuVOD;

namespace Tovix3;

/// <summary>Asset packages, and the nodes made from them.</summary>
public sealed class AssetsCom : ComSingleton<AssetsCom>;
