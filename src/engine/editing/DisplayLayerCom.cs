using VuVOD;

namespace Tovix3;

/// <summary>Display layers.</summary>
public sealed class DisplayLayerCom : ComSingleton<DisplayLayerCom>;
