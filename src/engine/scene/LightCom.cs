using VuVOD;

namespace Tovix3;

/// <summary>The lights of the scene.</summary>
public sealed class LightCom : ComSingleton<LightCom>;
